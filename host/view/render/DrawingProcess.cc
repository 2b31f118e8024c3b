#include "host/view/render/DrawingProcess.h"

#include <sys/mman.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <set>

#include "host/pdf/pages/OpenPageFile.h"

namespace viewer {
namespace {

using Canvas = Owned<cairo_t, &cairo_destroy>;

// One order to the process. The page files follow on the socket. The pixels lie in a file that both know: first the
// paper, then the whole.
struct Job {
  int32_t width, height;
  HVRect region;
  double scale;
  bool hasContents, hasAnnotations;
  uint64_t contentsSize, annotationsSize;
};

int strideOf(const Job& job) { return cairo_format_stride_for_width(Pixels::kFormat, job.width); }
size_t sizeOfPicture(const Job& job) { return size_t(strideOf(job)) * size_t(job.height); }

// Each part that is done is told with a byte.
constexpr std::string_view kPartDone("", 1);
constexpr size_t kParts = 2;

constexpr size_t kMostPixels = size_t(4) << 30;   // bytes, for both; less where the address space is limited
constexpr size_t kKeptPixels = size_t(64) << 20;  // more goes back to the system after each picture

Job jobFor(const PictureRequest& request) {
  const PageFile &contents = request.contents, &annotations = request.annotations;
  const HVRect& region = request.region;
  Job job{.width = std::max(0, region.right - region.left),
          .height = std::max(0, region.bottom - region.top),
          .region = region,
          .scale = request.scale,
          .hasContents = bool(contents),
          .hasAnnotations = bool(annotations),
          .contentsSize = contents ? contents->size() : 0,
          .annotationsSize = annotations ? annotations->size() : 0};
  return job;
}

// --- The socket ----------------------------------------------------------------------------------------------

// Answers false when nobody listens any more.
bool send(int socket, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t count = ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    bytes.remove_prefix(size_t(count));
  }
  return true;
}

bool receive(int socket, char* bytes, size_t size) {
  while (size > 0) {
    const ssize_t count = read(socket, bytes, size);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    bytes += count;
    size -= size_t(count);
  }
  return true;
}

std::string receiveFile(int socket, uint64_t size) {
  std::string file(size, '\0');
  return receive(socket, file.data(), file.size()) ? file : "";
}

// --- In the process --------------------------------------------------------------------------------------------

// Knockout groups can make holes in what is there. Without opacity those would be black, so the same pixels are drawn
// on with it, and white is laid below them afterwards.
void drawOn(unsigned char* pixels, const Job& job, const std::string& file,
            void (OpenPageFile::*draw)(cairo_t*) const) {
  const Surface surface(
      cairo_image_surface_create_for_data(pixels, CAIRO_FORMAT_ARGB32, job.width, job.height, strideOf(job)));
  const Canvas canvas(cairo_create(surface.get()));
  cairo_translate(canvas.get(), -job.region.left, -job.region.top);
  cairo_scale(canvas.get(), job.scale, job.scale);
  (OpenPageFile(file).*draw)(canvas.get());
  const Canvas below(cairo_create(surface.get()));
  cairo_set_operator(below.get(), CAIRO_OPERATOR_DEST_OVER);
  cairo_set_source_rgb(below.get(), 1, 1, 1);
  cairo_paint(below.get());
}

void draw(const Job& job, unsigned char* paper, const std::string& contents, const std::string& annotations,
          SeparateProcess::Answer answer) {
  const size_t size = sizeOfPicture(job);
  unsigned char* const whole = paper + size;
  if (job.hasContents) {
    std::memset(paper, 0xFF, size);
    drawOn(paper, job, contents, &OpenPageFile::draw);
  }
  answer(kPartDone);
  if (job.hasAnnotations) {
    std::memcpy(whole, paper, size);
    drawOn(whole, job, annotations, &OpenPageFile::drawComments);
  }
  answer(kPartDone);
}

// The process draws this page first: with it come the library's settings and a first font.
const std::string kPageWithText =
    "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Type/Pages/Count 1/Kids[3 0 R]>>endobj "
    "3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents 4 0 R/Resources<</Font<</F<</Type/Font"
    "/Subtype/Type1/BaseFont/Helvetica>>>>>>>>endobj 4 0 obj<</Length 17>>stream\nBT/F 9 Tf(a)Tj ET\nendstream "
    "endobj trailer<</Root 1 0 R>>";

// The pixels stay in the memory of this process: touching so many pages of it for the first time can take longer than
// drawing on them, above all in a virtual machine.
void serve(int socket, int pixelFile, size_t mostPixels, SeparateProcess::Answer answer) {
  const OpenPageFile held(kPageWithText);  // the library forgets its settings with the last file
  SeparateProcess::stopClock();
  void* const pixels = mmap(nullptr, mostPixels, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_NORESERVE, pixelFile, 0);
  for (Job job{}; pixels != MAP_FAILED && receive(socket, reinterpret_cast<char*>(&job), sizeof job);) {
    const std::string contents = receiveFile(socket, job.contentsSize);
    const std::string annotations = receiveFile(socket, job.annotationsSize);
    SeparateProcess::startClock();
    madvise(pixels, sizeOfPicture(job) * 2, MADV_POPULATE_WRITE);
    draw(job, static_cast<unsigned char*>(pixels), contents, annotations, answer);
    SeparateProcess::stopClock();
  }
}

// --- Outside -----------------------------------------------------------------------------------------------------

std::unique_ptr<DrawingProcess> gSpare;

std::set<DrawingProcess*>& all() {
  static auto& processes = *new std::set<DrawingProcess*>;
  return processes;
}

// Answers how many bytes of pixels a copy of this process can map, and have as much left to work with.
size_t roomForPixels() {
  for (size_t size = kMostPixels;; size /= 2) {
    void* const place = mmap(nullptr, size * 2, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (place == MAP_FAILED && size > kKeptPixels) continue;
    if (place != MAP_FAILED) munmap(place, size * 2);
    return size;
  }
}

}  // namespace

DrawingProcess::Channel::Channel() {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return;
  ours = ends[0];
  theirs = ends[1];
}

DrawingProcess::Channel::~Channel() { close(ours); }

bool DrawingProcess::Channel::makeRoom(size_t size, size_t most) {
  if (size > 0 && size <= room) return true;
  if (size > most || !pixels->setSize(size)) return false;
  room = size;
  return true;
}

DrawingProcess::DrawingProcess()
    : mostPixels_(roomForPixels()), process_([this](SeparateProcess::Answer answer) {
        close(channel_.ours);
        serve(channel_.theirs, channel_.pixels->descriptor(), mostPixels_, answer);
      }) {
  close(channel_.theirs);
  all().insert(this);
}

DrawingProcess::~DrawingProcess() { all().erase(this); }

void DrawingProcess::prepare() {
  gSpare = std::make_unique<DrawingProcess>();
  const auto page = std::make_shared<const std::string>(kPageWithText);
  gSpare->begin({.contents = page, .annotations = page, .paper = {}, .region = {0, 0, 1000, 1400}});
}

std::unique_ptr<DrawingProcess> DrawingProcess::take() {
  const bool isThere = gSpare && gSpare->process_ && !gSpare->process_->isOver(false);
  return isThere ? std::move(gSpare) : std::make_unique<DrawingProcess>();
}

void DrawingProcess::endIdle() {
  for (DrawingProcess* const each : all())
    if (const auto& request = each->request_; !request.contents && !request.paper && each->isReady())
      each->process_.reset();
}

// If somebody still has the pixels that lie there, they are kept elsewhere. Then the paper is put in its place.
bool DrawingProcess::makeRoomFor(const PictureRequest& request) {
  const bool isPaperThere = !request.contents && request.paper == paper_;
  std::exchange(whole_, {}).keep();
  if (!isPaperThere) std::exchange(paper_, {}).keep();
  if (!channel_.makeRoom(sizeOfPicture(jobFor(request)) * 2, mostPixels_)) return false;
  if (request.contents || isPaperThere || !request.paper) return true;
  if (!request.paper.copyTo(*channel_.pixels, 0)) return false;
  paper_ = request.paper;
  return true;
}

void DrawingProcess::begin(const PictureRequest& request) {
  request_ = request;
  if (!makeRoomFor(request)) request_.region = {};
  answerSize_ += kParts;
  const Job job = jobFor(request_);
  if (send(channel_.ours, {reinterpret_cast<const char*>(&job), sizeof job}) && request.contents)
    send(channel_.ours, *request.contents);
  if (request.annotations) send(channel_.ours, *request.annotations);
}

Picture DrawingProcess::picture() {
  const Job job = jobFor(request_);
  const size_t missing = answerSize_ - process_->answer().size();
  paper_ = job.hasContents ? Pixels(job.width, job.height, channel_.pixels, 0) : request_.paper;
  whole_ = {};
  if (job.hasAnnotations && missing < kParts)
    whole_ = Pixels(job.width, job.height, channel_.pixels, sizeOfPicture(job));
  const Picture picture{paper_, whole_ ? whole_ : paper_, request_.scale, request_.region, missing == 0};
  request_ = {};
  if (channel_.room > kKeptPixels) {
    for (Pixels* const lent : {&paper_, &whole_}) std::exchange(*lent, {}).keep();
    channel_.makeRoom(0, mostPixels_);
  }
  return picture;
}

}  // namespace viewer
