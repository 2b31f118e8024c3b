/*
 * Gives scripts a "Report" class whose methods build a document and then open, print, save or mail
 * it. A method goes through run() into a Call, which parses arguments and reaches the CPDReport
 * behind the object; answer() turns a thrown Refusal or parameter error into a script error. Once
 * the report is used up, writing methods answer false, while a property such as size raises an
 * error. handOn() ends a report: it takes the CPDReport out of the object, finishes it, and closes
 * the document after the work.
 */
#include "plugin/reports/writer/CHQSReport.h"

#include <cmath>
#include <cstring>
#include <memory>
#include <string_view>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/ScriptMembers.h"
#include "host/api/ScriptReports.h"
#include "host/api/SendMail.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/Printing.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/reports/writer/CPDReport.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"

namespace {

using namespace members;

constexpr char kOwner[] = "CHQSReport";
constexpr auto kOptional = QSParameter::kOptional;
constexpr int32_t kMissingArgument = 3, kMissingComponent = 10, kOperationFailed = 12;

// Belongs to the script object as its private data: construct() hands it over and finalize()
// deletes it. ignoreAnnotLayers lies beside the report and not in it, so it can still be read and
// set after the report is used up.
struct CHQSReport {
  std::unique_ptr<CPDReport> report;  // null once it is used up
  bool ignoreAnnotLayers = false;
};

// Ends a member; the script gets it as an error.
struct Refusal {
  int32_t number;
  std::string text;
};

std::string textOfHostError() {
  char text[1024] = "";
  HavrSupport::errorText(Core::errorCode(), text, sizeof text);
  return text;
}

// Needs an object that has its record already; construct() stores it before adding the members
// that call this.
CHQSReport& ownerOf(QSObject object) { return *static_cast<CHQSReport*>(QSHFT::getPrivateData(object, kOwner)); }

// One call of a method. Reading what a script hands over can run its code, which may use the report up: arguments come
// first, the writer last.
struct Call {
  QSObject object;
  const char* name;
  QSArguments arguments;
  QSValue result;

  void parse(std::initializer_list<QSParameter> wanted) const {
    std::vector<QSParameter> parameters(wanted);
    // The list is passed on without a count, so an empty parameter closes it.
    parameters.emplace_back();
    if (QSParameterError error; !QSHFT::parseArguments(object, name, arguments, parameters.data(), &error)) throw error;
  }

  // Runs a method that writes, and answers false when there is nothing to write into.
  template <class Work>
  void write(Work work) const {
    CPDReport* const report = ownerOf(object).report.get();
    // The answer is set before the work runs, so a method can put something better in its place,
    // as doWriteText() does with a rectangle.
    QSHFT::setValueBoolean(result, report != nullptr);
    if (report) work(*report);
  }

  // Returns the holder and not the report, so that handOn() can move the report out of the object.
  std::unique_ptr<CPDReport>& requireWriter() const {
    std::unique_ptr<CPDReport>& report = ownerOf(object).report;
    if (!report) throw Refusal{kQSFailed, "the report is used up"};
    return report;
  }
};

template <class Work>
bool answer(QSObject object, const char* name, Work work) {
  // Throwing lets helpers such as rectOf() or requireWriter() end the member from any depth. What
  // raiseError() returns becomes the member's own answer to the engine.
  try {
    work();
    return true;
  } catch (const Refusal& refusal) {
    return QSHFT::raiseError(object, name, nullptr, refusal.number, 0, refusal.text.c_str());
  } catch (const QSParameterError& error) {
    return QSHFT::raiseParameterError(object, name, &error);
  }
}

template <void (*Method)(const Call&)>
bool run(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return answer(object, name, [&] { Method({object, name, arguments, result}); });
}

// --- What scripts hand over ------------------------------------------------------------------------

bool isGiven(QSValue value) {
  // A null pointer, undefined and null are treated alike, so a script can pass null to skip an
  // optional argument and still give a later one.
  return value && QSHFT::valueType(value) != kQSUndefined && QSHFT::valueType(value) != kQSNull;
}

double finite(double number, const char* name) {
  // NaN and both infinities are refused here, before a conversion to fixed point, which has no
  // value for them.
  if (!std::isfinite(number)) throw Refusal{kQSMissing, std::string(name) + " is out of range"};
  return number;
}

std::vector<double> numbersOf(QSValue value, const char* name) {
  CAgg array = QSValToCAgg(value);
  std::vector<double> numbers;
  for (CAgg& element : array.toVector()) numbers.push_back(finite(element.todouble(), name));
  return numbers;
}

template <std::size_t Count>
std::array<HSFixed, Count> fixedNumbersOf(QSValue value, const char* name) {
  const std::vector<double> numbers = numbersOf(value, name);
  // The count is tested first because the array has room for exactly Count numbers and transform()
  // does not check it.
  if (numbers.size() != Count)
    throw Refusal{kQSMissing, std::string(name) + " takes " + std::to_string(Count) + " numbers"};
  std::array<HSFixed, Count> fixed;
  std::ranges::transform(numbers, fixed.begin(), &toFixed);
  return fixed;
}

std::optional<HSFixedRect> rectOf(QSValue value, const char* name) {
  if (!isGiven(value)) return {};
  const auto [x1, y1, x2, y2] = fixedNumbersOf<4>(value, name);
  return HSFixedRectUpright(HFFixedRectSet(x1, y1, x2, y2));
}

std::optional<HSFixedPoint> pointOf(QSValue value, const char* name) {
  if (!isGiven(value)) return {};
  const auto [x, y] = fixedNumbersOf<2>(value, name);
  return HSFixedPoint{x, y};
}

// An array of runs, one run, or anything else as a run in the size of the style.
CPDReport::Text textOf(QSValue value) {
  if (!isGiven(value)) return {};
  CAgg given = QSValToCAgg(value);
  if (given.getType() == CAgg::kVector) return std::move(given.toVector());
  if (given.getType() == CAgg::kHSAtomMap) return {std::move(given)};
  // A plain string or a number such as 42 arrives here and becomes a single run; adopt() takes
  // over the text that valueToText() made.
  return {CAgg::Map{{"text", CHSText::adopt(QSHFT::valueToText(value))}, {"textSize", -1.0}}};
}

PDColorValue colorOf(QSValue value) { return QSValToCAgg(value).toPDColorValueRec(); }

// A "Stream" with pixels, or an "Icon" with a form.
class Icon {
 public:
  // An object of another class, or none, leaves both form_ and pixels_ empty, and imageIn() then
  // gives an empty image. That is no error: the method goes on without a picture.
  Icon(QSObject object, QSValue color) {
    const std::string_view kind = object ? QSHFT::className(object) : "";
    if (kind == "Icon") form_ = QSHFT::privateHandle<MoxObj>(object, "MoxObj");
    if (kind == "Stream") readPixels(object, color);
  }

  CReportImage imageIn(CPDReport& report) {
    if (!pixels_.empty()) return report.createImageResource(color_, width_, height_, std::move(pixels_));
    if (Mox::objectType(form_) != kMoxStream) return {};
    const HSFixedRect box = HSFixedRectUpright(PIMoxGetRect(Mox::streamDictionary(form_), BBox_K));
    const double width = toDouble(box.right) - toDouble(box.left), height = toDouble(box.top) - toDouble(box.bottom);
    // A side that rounds to 0, such as 0.4, gives no image; this also keeps the divisions below
    // from dividing by zero.
    if (std::lround(width) == 0 || std::lround(height) == 0) return {};
    const MoxObj copy = Mox::copyObject(form_, PDModel::objectStore(report.getPDDoc()), true);
    // Maps the box onto the unit square, the space in which PDF draws images. A box from 10 to 30
    // is 20 wide: the scale is 1/20 and the shift -10/20, so 10 goes to 0 and 30 to 1. The matrix
    // goes into the copy, and the icon's form keeps its own.
    PIMoxPutMatrix(Mox::streamDictionary(copy), Matrix_K,
                   {toFixed(1 / width), 0, 0, toFixed(1 / height), toFixed(-toDouble(box.left) / width),
                    toFixed(-toDouble(box.bottom) / height)});
    return {copy, int32_t(std::lround(width)), int32_t(std::lround(height))};
  }

 private:
  static int32_t sideOf(QSObject object, const char* name) {
    constexpr int32_t kLongest = 2048;
    const int32_t side = QSHFT::valueToInteger(scriptProperty(object, name));
    // The limit keeps the product in readPixels() within 32 bits: 2048 * 2048 * 4 * 4 is 67108864.
    if (side < 0 || side > kLongest) throw Refusal{kQSBadArguments, std::string(name) + " is out of range"};
    return side;
  }

  void readPixels(QSObject object, QSValue color) {
    constexpr int32_t kBytesInPixel = 4, kMostLayers = 4;
    width_ = sideOf(object, "width");
    height_ = sideOf(object, "height");
    // Without a color nothing is read, so the stream gives no image.
    if (!isGiven(color)) return;
    color_ = colorOf(color);
    HFPDColorValueConvert(color_, kColorRGB);
    const HostStream stream(QSObjectToRdHSStm(object));
    const auto most = std::size_t(width_ * height_ * kBytesInPixel * kMostLayers);  // a script's stream may never end
    char block[8192];
    // Stops when the stream gives no more bytes or the bound is reached. The bound is tested
    // before a read, so the last block may go past it: 16 by 16 pixels allow 4096 bytes, yet one
    // read can bring 8192.
    for (int32_t count;
         pixels_.size() < most && (count = HavrSupport::readStream(block, 1, sizeof block, stream.get())) > 0;)
      pixels_.append(block, std::size_t(count));
  }

  MoxObj form_;
  std::string pixels_;
  PDColorValue color_;
  int32_t width_ = 0, height_ = 0;
};

// --- Writing ---------------------------------------------------------------------------------------

CSmartPDPage sourcePageOf(QSValue documentValue, int32_t number) {
  // nPage is -1 when it is left out, so doc or nPage alone means no page and not an error. Pages
  // count from 0: with three pages, 2 is the last that is accepted.
  if (!isGiven(documentValue) || number < 0) return {};
  const ScriptObject object(documentValue);
  const PDDoc document = object ? QSHFT::privateHandle<PDDoc>(object, "PDDoc") : PDDoc();
  if (!document) throw Refusal{kQSFailed, "doc is no open document"};
  if (number >= PDModel::countPages(document)) throw Refusal{kQSMissing, "nPage is out of range"};
  return {document, number};
}

void doWriteText(const Call& call) {
  QSValue given = nullptr, document = nullptr, rect = nullptr, label = nullptr, labelPoint = nullptr;
  int32_t number = -1;
  CReportAssoc assoc;
  call.parse({{"cText", &given},
              {"doc", &document, kOptional},
              {"nPage", &number, kOptional},
              {"assocRect", &rect, kOptional},
              {"bDrawLine", &assoc.drawsLine, kOptional},
              {"cAssocText", &label, kOptional},
              {"assocTextPt", &labelPoint, kOptional}});
  CPDReport::Text text = textOf(given);
  assoc.rect = rectOf(rect, "assocRect");
  assoc.label = textOf(label);
  assoc.labelPoint = pointOf(labelPoint, "assocTextPt");
  assoc.ignoresLayers = ownerOf(call.object).ignoreAnnotLayers;
  // assoc.page is taken from this holder, which has to stay alive until the write is done.
  const CSmartPDPage page = sourcePageOf(document, number);
  assoc.page = page;
  call.write([&](CPDReport& report) {
    const HSFixedRect covered = report.writeText(std::move(text), assoc);
    // Replaces the true that write() has set by the rectangle the text covers; with a used-up
    // report the false stays.
    QSHFT::setValueObject(call.result, HQSObjectFromFixedRect(QSHFT::contextOfValue(call.result), covered));
  });
}

void doWriteImage(const Call& call) {
  double amount = 16;
  QSObject object = nullptr;
  QSValue color = nullptr;
  int32_t column = 1;
  call.parse({{"nAmount", &amount, kOptional},
              {"oIcon", &object, kOptional},
              {"color", &color, kOptional},
              {"column", &column, kOptional}});
  Icon icon(object, color);
  call.write([&](CPDReport& report) {
    report.writeImage(toFixed(finite(amount, "nAmount")), icon.imageIn(report), column, true);
  });
}

void doIndent(const Call& call) {
  double amount = 16;
  QSObject object = nullptr;
  QSValue color = nullptr;
  call.parse({{"nAmount", &amount, kOptional}, {"oIcon", &object, kOptional}, {"color", &color, kOptional}});
  Icon icon(object, color);
  call.write([&](CPDReport& report) { report.indent(toFixed(finite(amount, "nAmount")), icon.imageIn(report)); });
}

void doOutdent(const Call& call) {
  double amount = 16;
  call.parse({{"nAmount", &amount, kOptional}});
  call.write([&](CPDReport& report) { report.outdent(toFixed(finite(amount, "nAmount"))); });
}

void doDivide(const Call& call) {
  double amount = 2;
  bool newPageOk = true;
  call.parse({{"nAmount", &amount, kOptional}, {"bNewPageOk", &newPageOk, kOptional}});
  call.write([&](CPDReport& report) { report.divide(toFixed(finite(amount, "nAmount")), newPageOk); });
}

void doBreakPage(const Call& call) {
  call.write([](CPDReport& report) { report.nextPage(); });
}

template <void (CPDReport::*Set)(CPDReport::Text)>
void doSetRunningText(const Call& call) {
  QSValue given = nullptr;
  call.parse({{"cText", &given, kOptional}});
  // What counts as false in a script, such as an empty string, 0 or null, sets an empty text
  // instead of being written out.
  CPDReport::Text text = given && QSHFT::valueToBoolean(given) ? textOf(given) : CPDReport::Text();
  call.write([&](CPDReport& report) { (report.*Set)(std::move(text)); });
}

// --- Handing the document on -----------------------------------------------------------------------

void letOthersWork() {
  if (HavrViewUserInterface::LongWork::isToStop()) raiseHostError(kErrorGeneric);
}

// Uses the report up, also when the work fails. The work gets the document, which is closed afterwards.
template <class Work>
void handOn(const Call& call, Work work) {
  // The report leaves the object at once. A script that runs during the work finds it used up, and
  // cannot write into a document that is being finished.
  std::unique_ptr<CPDReport> report = std::move(call.requireWriter());
  CPDDoc document;
  const bool isDone = guarded([&] {
    document = report->finish();
    letOthersWork();
    report.reset();  // a large one takes as long as the rest
    letOthersWork();
    work(document);
  });
  // Read before the document is closed, so that closing cannot put another error in its place.
  const std::string reason = isDone ? "" : textOfHostError();
  if (document.isValid()) document.close();
  if (!isDone) throw Refusal{kOperationFailed, reason};
  QSHFT::setValueBoolean(call.result, true);
}

HVDoc show(CPDDoc document, const CHSText& title, bool isVisible) {
  const HVOpenParameters parameters{.visible = isVisible};
  document.acquire();  // for the viewer
  return HavrView::openDocumentWithParameters(document, title.get(), &parameters);
}

void doOpen(const Call& call) {
  if (QSHFT::countArguments(call.arguments) != 1) throw Refusal{kQSFailed, "it takes the title of the window"};
  // The title is converted first, since that can run a script; requireWriter() then tests what is
  // left. The checks stand before handOn(), so a refused title or dialog does not use the report
  // up.
  const CHSText title = CHSText::adopt(QSHFT::valueToText(QSHFT::getArgument(call.arguments, 0)));
  call.requireWriter();
  if (title.isEmpty()) throw Refusal{kQSMissing, "the title is empty"};
  if (QSHFT::refusesDialog()) throw Refusal{kOperationFailed, QSHFT::whyNoDialog()};
  PDDoc opened;
  handOn(call, [&](CPDDoc document) {
    // Set before the viewer opens the document, so that the window can start with it: two columns,
    // with odd-numbered pages on the left.
    PIMoxPutName(Mox::documentCatalog(document.getMoxDoc()), Core::atomFromText("PageLayout"),
                 Core::atomFromText("TwoColumnLeft"));
    show(document, title, true);
    // Reached only when show() has not failed. handOn() closes its own hold on the document before
    // opened is used, and the one that show() acquired remains.
    opened = document;
  });
  QSHFT::setValueObject(call.result, QSHFT::documentObject(opened));
}

void doPrint(const Call& call) {
  bool showsDialog = true;
  HSText title = nullptr;
  call.parse({{"bUI", &showsDialog, kOptional}, {"cTitle", &title, kOptional}});
  // A script can do without the dialog only in a privileged context; elsewhere a false bUI is
  // overridden.
  showsDialog = showsDialog || !QSHFT::isPrivileged(QSHFT::currentContext());
  handOn(call, [&](CPDDoc document) {
    HVDoc hidden = show(document, CHSText(title), false);
    const std::unique_ptr<HVDoc, decltype([](HVDoc* shown) { HavrView::closeDocument(*shown, true); })> closer(&hidden);
    showsDialog ? HavrView::printWithDialog(hidden) : HavrView::printPages(hidden, 0, document.getNumPages() - 1);
  });
}

void doSave(const Call& call) {
  // A used-up report is refused before the arguments are looked at. handOn() tests again, as
  // parsing them can run a script.
  call.requireWriter();
  HSText given = nullptr;
  const char* systemName = nullptr;
  call.parse({{"cDIPath", &given}, {"cFS", &systemName, kOptional}});
  const HSFileSystem system = systemName ? HavrSupport::fileSystemOfName(atomForScript(systemName)) : nullptr;
  if (systemName && !system) throw Refusal{kQSMissing, "cFS names no file system"};
  const std::string text = CHSText(given).utf8();
  const CHSPathName path = text.starts_with('/') ? CHSPathName::fromDIPath(text, system) : CHSPathName();
  if (!path) throw Refusal{kQSMissing, "cDIPath must be a whole path"};
  if (!QSHFT::mayWritePath(call.object, path.getFileSystem(), path.get(), "pdf"))
    throw Refusal{kQSNotAllowed, "cDIPath must name a PDF file that is not hidden"};
  if (HavrView::documentOfFile(path.getFileSystem(), path.get()))
    throw Refusal{kQSNotAllowed, "cDIPath names a file that is open in a window"};
  handOn(call, [&](CPDDoc document) { document.save(path, kSaveFull); });
}

void doMail(const Call& call) {
  constexpr std::size_t kLongestText = 65536;
  bool showsDialog = true;
  // to starts as null and not as an empty string, so that a missing cTo can be told from an empty
  // one.
  const char *to = nullptr, *cc = "", *bcc = "", *subject = "", *message = "";
  call.parse({{"bUI", &showsDialog, kOptional},
              {"cTo", &to, kOptional},
              {"cCc", &cc, kOptional},
              {"cBcc", &bcc, kOptional},
              {"cSubject", &subject, kOptional},
              {"cMsg", &message, kOptional}});
  call.requireWriter();
  if (!gSendMailHFT) throw Refusal{kMissingComponent, "this viewer has no \"SendMail\""};
  if (!showsDialog && !to) throw Refusal{kMissingArgument, "cTo is missing"};
  if (std::strlen(subject) > kLongestText || std::strlen(message) > kLongestText)
    throw Refusal{kQSBadArguments, "cSubject or cMsg is too long"};
  if (!to) to = "";
  // A line break in one of these would end its header line and start another. The message is not
  // tested, as it may have many lines.
  for (const char* header : {to, cc, bcc, subject})
    if (std::strpbrk(header, "\r\n")) throw Refusal{kQSBadArguments, "addresses and the subject are one line each"};
  showsDialog = showsDialog || !QSHFT::isPrivileged(QSHFT::currentContext());
  handOn(call, [&](CPDDoc document) {
    const CHSPathName file = GetTempPathNameForPDForFDF('p');
    // Set up before the file is made, so that the file is removed whether the mail is handed over
    // or opening, saving or sending fails.
    const std::unique_ptr<const CHSPathName, decltype([](const CHSPathName* path) { path->rmFile(); })> remover(&file);
    HSFile made = nullptr;  // the host makes a temporary file for the user alone, and a save keeps that
    if (const int32_t error = HavrSupport::openFile(file.getFileSystem(), file.get(), kFileWrite | kFileCreate, &made))
      raiseHostError(error);
    HavrSupport::closeFile(made);
    document.save(file, kSaveFull | kSaveCopy);
    SendMail::sendMailWithFile({}, showsDialog, CHSText(to).get(), CHSText(cc).get(), CHSText(bcc).get(),
                               CHSText(subject).get(), CHSText(message).get(), file.getFileSystem(), file.get());
  });
}

// --- Properties ------------------------------------------------------------------------------------

struct Fixed {
  // Each kind is a pair: toScript() serves read() and fromScript() serves write(). The name is for
  // error texts, so the kinds that refuse no value leave it unnamed.
  static CAgg toScript(HSFixed value) { return toDouble(value); }
  static HSFixed fromScript(QSValue value, const char* name) {
    return toFixed(finite(QSHFT::valueToNumber(value), name));
  }
};
struct Number {
  static CAgg toScript(double value) { return value; }
  static double fromScript(QSValue value, const char* name) { return finite(QSHFT::valueToNumber(value), name); }
};
struct Flag {
  static CAgg toScript(bool value) { return value; }
  static bool fromScript(QSValue value, const char*) { return QSHFT::valueToBoolean(value); }
};
struct Color {
  static CAgg toScript(const PDColorValue& value) { return value; }
  static PDColorValue fromScript(QSValue value, const char*) { return colorOf(value); }
};
struct Word {
  static CAgg toScript(HSAtom value) { return value; }
  static HSAtom fromScript(QSValue value, const char*) {
    return atomForScript(QSHFT::valueToBytes(value, kEngineOwns));
  }
};
struct Numbers {
  static CAgg toScript(const std::vector<double>& value) { return value; }
  static std::vector<double> fromScript(QSValue value, const char* name) { return numbersOf(value, name); }
};

template <class Kind, auto Get>
bool read(QSObject object, const char* name, QSValue value) {
  return answer(object, name, [&] {
    // std::invoke() accepts the unique_ptr itself and dereferences it for the member function. A
    // property has no arguments, hence the null in Call.
    CAggToQSVal(value, Kind::toScript(std::invoke(Get, Call{object, name, nullptr, value}.requireWriter())));
  });
}

template <class Kind, auto Set>
bool write(QSObject object, const char* name, QSValue value) {
  return answer(object, name, [&] {
    // The value is converted before the report is looked up: converting a script object can run
    // code that uses the report up.
    const auto given = Kind::fromScript(value, name);
    std::invoke(Set, Call{object, name, nullptr, value}.requireWriter(), given);
  });
}

template <class Kind, auto Get, auto Set>
constexpr auto writerProperty(const char* name) {
  return property<&read<Kind, Get>, &write<Kind, Set>, Access::anybody>(name);
}

// A report that was handed on has none.
bool getColumns(QSObject object, const char* name, QSValue value) {
  // Success without a value, where read() would raise an error.
  return !ownerOf(object).report || read<Numbers, &CPDReport::getColumnWidths>(object, name, value);
}

bool getIgnoreAnnotLayers(QSObject object, const char*, QSValue value) {
  QSHFT::setValueBoolean(value, ownerOf(object).ignoreAnnotLayers);
  return true;
}
bool setIgnoreAnnotLayers(QSObject object, const char*, QSValue value) {
  ownerOf(object).ignoreAnnotLayers = QSHFT::valueToBoolean(value);
  return true;
}

// save alone needs a privileged context: it writes to a path that the script chooses.
constexpr MemberOf<ObjectWith<kOwner, kQSDead>> kMembers[] = {
    method<&run<&doOpen>, Access::anybody>("open"),
    method<&run<&doMail>, Access::anybody>("mail"),
    method<&run<&doPrint>, Access::anybody>("print"),
    method<&run<&doSave>, Access::privileged>("save"),
    method<&run<&doWriteText>, Access::anybody>("writeText"),
    method<&run<&doWriteImage>, Access::anybody>("writeImage"),
    method<&run<&doSetRunningText<&CPDReport::setHeaderText>>, Access::anybody>("setHeaderText"),
    method<&run<&doSetRunningText<&CPDReport::setFooterText>>, Access::anybody>("setFooterText"),
    method<&run<&doBreakPage>, Access::anybody>("breakPage"),
    method<&run<&doDivide>, Access::anybody>("divide"),
    method<&run<&doIndent>, Access::anybody>("indent"),
    method<&run<&doOutdent>, Access::anybody>("outdent"),
    writerProperty<Fixed, &CPDReport::getSize, &CPDReport::setSize>("size"),
    writerProperty<Fixed, &CPDReport::getIndent, &CPDReport::setIndent>("absIndent"),
    writerProperty<Word, &CPDReport::getStyle, &CPDReport::setStyle>("style"),
    writerProperty<Color, &CPDReport::getColor, &CPDReport::setColor>("color"),
    writerProperty<Color, &CPDReport::getAssocColor, &CPDReport::setAssocColor>("assocColor"),
    writerProperty<Number, &CPDReport::getAssocOpacity, &CPDReport::setAssocOpacity>("assocOpacity"),
    writerProperty<Flag, &CPDReport::getJoinAssocs, &CPDReport::setJoinAssocs>("joinAssocs"),
    property<&getColumns, &write<Numbers, &CPDReport::setColumnWidths>, Access::anybody>("columns"),
    property<&getIgnoreAnnotLayers, &setIgnoreAnnotLayers, Access::anybody>("ignoreAnnotLayers"),
};

// --- Life ------------------------------------------------------------------------------------------

void construct(const Call& call) {
  QSValue media = nullptr, margins = nullptr;
  call.parse({{"aMedia", &media, kOptional}, {"aBBox", &margins, kOptional}});
  const std::optional<HSFixedRect> pageRect = rectOf(media, "aMedia"), marginRect = rectOf(margins, "aBBox");
  auto owner = std::make_unique<CHQSReport>();
  // Whatever error the constructor raises is reported as this one refusal. owner then frees the
  // record, and the object gets neither private data nor members.
  if (!guarded([&] { owner->report = std::make_unique<CPDReport>(pageRect, marginRect); }))
    throw Refusal{kQSMissing, "aMedia must be from 1 to 14400 points wide and high, and aBBox must lie in it"};
  QSHFT::setPrivateData(call.object, kOwner, owner.release());
  addMembers(call.object, kMembers);
}

bool finalize(QSObject object) {
  // Takes back what construct() released and deletes it on return. Null private data does no harm
  // here, as deleting null does nothing.
  const std::unique_ptr<CHQSReport> owner(static_cast<CHQSReport*>(QSHFT::getPrivateData(object, kOwner)));
  QSHFT::setPrivateData(object, kOwner, nullptr);
  return true;
}

}  // namespace

void HQSReportInit() {
  QSHFT::registerContextProcedure(
      [](QSContext context, void*) {
        // Each script context has a global object of its own, so the class is added to the one of
        // the context that is passed in.
        addClass<&run<&construct>, Access::anybody>(QSHFT::globalObject(context), "Report", &finalize);
        return true;
      },
      nullptr);
}
