#include "host/view/render/DrawingProcess.h"

#include <sys/mman.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

#include "host/pdf/pages/OpenPageFile.h"

namespace viewer {
namespace {

using Canvas = Owned<cairo_t, &cairo_destroy>;

// What is asked of the process. The pixels of the paper and then of the whole lie in the memory that comes with it, the
// page files follow on the socket.
struct Job {
  int32_t width, height;
  HVRect region;
  double scale;
  bool hasContents, hasAnnotations;
  uint64_t contentsSize, annotationsSize;

  size_t pictureSize() const {
    const int stride = cairo_format_stride_for_width(CAIRO_FORMAT_RGB24, width);
    return size_t(std::max(stride, 0)) * size_t(std::max(height, 0));
  }
};

// Each part that is done is told with a byte.
constexpr std::string_view kPartDone("", 1);
constexpr size_t kParts = 2;

// --- Pixels ------------------------------------------------------------------------------------------------

class SharedMemory {
 public:
  SharedMemory(int file, size_t size)
      : size_(size), address_(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0)) {}
  ~SharedMemory() {
    if (address_ != MAP_FAILED) munmap(address_, size_);
  }
  SharedMemory(const SharedMemory&) = delete;
  SharedMemory& operator=(const SharedMemory&) = delete;

  unsigned char* bytes() const { return address_ == MAP_FAILED ? nullptr : static_cast<unsigned char*>(address_); }

 private:
  size_t size_;
  void* address_;
};

// A picture that lies there. Without room it is empty.
Surface surfaceIn(const std::shared_ptr<SharedMemory>& memory, size_t offset, const Job& job) {
  using Holder = std::shared_ptr<SharedMemory>;
  static const cairo_user_data_key_t key{};
  if (!memory->bytes()) return Surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 0, 0));
  Surface surface(cairo_image_surface_create_for_data(memory->bytes() + offset, CAIRO_FORMAT_RGB24, job.width,
                                                      job.height,
                                                      cairo_format_stride_for_width(CAIRO_FORMAT_RGB24, job.width)));
  auto* const holder = new Holder(memory);
  const auto release = [](void* data) { delete static_cast<Holder*>(data); };
  if (cairo_surface_set_user_data(surface.get(), &key, holder, release) != CAIRO_STATUS_SUCCESS) release(holder);
  return surface;
}

struct Surfaces {
  Surfaces(int memoryFile, const Job& job) {
    const size_t size = job.pictureSize();
    const auto memory = std::make_shared<SharedMemory>(memoryFile, size * 2);
    paper = surfaceIn(memory, 0, job);
    whole = surfaceIn(memory, size, job);
  }
  Surface paper, whole;
};

void copy(const Surface& from, const Surface& to) {
  const Canvas canvas(cairo_create(to.get()));
  cairo_set_source_surface(canvas.get(), from.get(), 0, 0);
  cairo_set_operator(canvas.get(), CAIRO_OPERATOR_SOURCE);
  cairo_paint(canvas.get());
}

// --- The socket ----------------------------------------------------------------------------------------------

// The memory travels with the first bytes. False when nobody listens any more.
bool send(int socket, std::string_view bytes, int memoryFile = -1) {
  alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
  while (!bytes.empty()) {
    iovec part{const_cast<char*>(bytes.data()), bytes.size()};
    msghdr message{};
    message.msg_iov = &part;
    message.msg_iovlen = 1;
    if (memoryFile >= 0) {
      message.msg_control = control;
      message.msg_controllen = sizeof control;
      cmsghdr* const header = CMSG_FIRSTHDR(&message);
      header->cmsg_level = SOL_SOCKET;
      header->cmsg_type = SCM_RIGHTS;
      header->cmsg_len = CMSG_LEN(sizeof(int));
      std::memcpy(CMSG_DATA(header), &memoryFile, sizeof(int));
    }
    const ssize_t count = sendmsg(socket, &message, MSG_NOSIGNAL);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    bytes.remove_prefix(size_t(count));
    memoryFile = -1;
  }
  return true;
}

bool receive(int socket, char* bytes, size_t size, int* memoryFile = nullptr) {
  alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
  while (size > 0) {
    iovec part{bytes, size};
    msghdr message{};
    message.msg_iov = &part;
    message.msg_iovlen = 1;
    message.msg_control = control;
    message.msg_controllen = sizeof control;
    const ssize_t count = recvmsg(socket, &message, MSG_CMSG_CLOEXEC);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    if (const cmsghdr* header = CMSG_FIRSTHDR(&message); header && memoryFile)
      std::memcpy(memoryFile, CMSG_DATA(header), sizeof(int));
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
void drawOn(const Surface& surface, const std::string& file, const Job& job) {
  cairo_surface_t* const opaque = surface.get();
  const Surface pixels(cairo_image_surface_create_for_data(
      cairo_image_surface_get_data(opaque), CAIRO_FORMAT_ARGB32, cairo_image_surface_get_width(opaque),
      cairo_image_surface_get_height(opaque), cairo_image_surface_get_stride(opaque)));
  const Canvas canvas(cairo_create(pixels.get()));
  cairo_translate(canvas.get(), -job.region.left, -job.region.top);
  cairo_scale(canvas.get(), job.scale, job.scale);
  drawPageFile(canvas.get(), file);
  const Canvas below(cairo_create(pixels.get()));
  cairo_set_operator(below.get(), CAIRO_OPERATOR_DEST_OVER);
  cairo_set_source_rgb(below.get(), 1, 1, 1);
  cairo_paint(below.get());
}

void draw(const Job& job, const Surfaces& surfaces, const std::string& contents, const std::string& annotations,
          SeparateProcess::Answer answer) {
  if (job.hasContents) {
    const Canvas canvas(cairo_create(surfaces.paper.get()));
    cairo_set_source_rgb(canvas.get(), 1, 1, 1);
    cairo_paint(canvas.get());
    drawOn(surfaces.paper, contents, job);
    if (job.hasAnnotations) copy(surfaces.paper, surfaces.whole);
  }
  answer(kPartDone);
  if (job.hasAnnotations) drawOn(surfaces.whole, annotations, job);
  answer(kPartDone);
}

void serve(int socket, SeparateProcess::Answer answer) {
  SeparateProcess::stopClock();
  for (;;) {
    Job job{};
    int memoryFile = -1;
    if (!receive(socket, reinterpret_cast<char*>(&job), sizeof job, &memoryFile)) return;
    const std::string contents = receiveFile(socket, job.contentsSize);
    const std::string annotations = receiveFile(socket, job.annotationsSize);
    SeparateProcess::startClock();
    draw(job, Surfaces(memoryFile, job), contents, annotations, answer);
    SeparateProcess::stopClock();
    close(memoryFile);
  }
}

}  // namespace

// --- Outside -----------------------------------------------------------------------------------------------------

DrawingProcess::Sockets::Sockets() {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return;
  ours = ends[0];
  theirs = ends[1];
}

DrawingProcess::DrawingProcess()
    : process_([this](SeparateProcess::Answer answer) {
        close(sockets_.ours);
        serve(sockets_.theirs, answer);
      }) {
  close(sockets_.theirs);
}

DrawingProcess::~DrawingProcess() { close(sockets_.ours); }

void DrawingProcess::begin(const PictureRequest& request) {
  Job job{};
  job.width = request.region.right - request.region.left;
  job.height = request.region.bottom - request.region.top;
  job.region = request.region;
  job.scale = request.scale;
  job.hasContents = bool(request.contents);
  job.hasAnnotations = bool(request.annotations);
  job.contentsSize = request.contents ? request.contents->size() : 0;
  job.annotationsSize = request.annotations ? request.annotations->size() : 0;

  const int memoryFile = memfd_create("page", MFD_CLOEXEC);
  if (memoryFile >= 0 && ftruncate(memoryFile, off_t(job.pictureSize() * 2)) != 0) job.width = job.height = 0;
  const Surfaces surfaces(memoryFile, job);
  picture_ = {job.hasContents ? surfaces.paper : request.paper, {}, request.scale, request.region};
  picture_.whole = job.hasAnnotations ? surfaces.whole : picture_.paper;
  if (job.hasAnnotations && !job.hasContents) copy(request.paper, surfaces.whole);

  answerSize_ = process_.answer().size() + kParts;
  const std::string_view bytes(reinterpret_cast<const char*>(&job), sizeof job);
  if (send(sockets_.ours, bytes, memoryFile) && request.contents) send(sockets_.ours, *request.contents);
  if (request.annotations) send(sockets_.ours, *request.annotations);
  close(memoryFile);
}

Picture DrawingProcess::picture() {
  const size_t missing = answerSize_ - process_.answer().size();
  if (missing == kParts) picture_.whole = picture_.paper;
  picture_.isComplete = missing == 0;
  for (const Surface* surface : {&picture_.paper, &picture_.whole})
    if (*surface) cairo_surface_mark_dirty(surface->get());
  return std::exchange(picture_, {});
}

}  // namespace viewer
