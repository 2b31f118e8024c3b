/*
 * Edits small PDF files through PDModel and Mox, saves them in several ways and judges the result
 * with qpdf, by its bytes or by opening it again. Helpers make the input, reach into the first
 * page's annotations and compare files. A test closes its document before it reads the same file
 * again, because a file that is still open yields the document in memory. Failures are raised as
 * errors, and viewer::shielded turns them into false.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <map>
#include <qpdf/Pl_String.hh>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFJob.hh>
#include <qpdf/QPDFLogger.hh>
#include <qpdf/QPDFWriter.hh>
#include <set>
#include <string>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/files/Files.h"
#include "host/pdf/documents/DocumentInfo.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "host/pdf/objects/ObjectStore.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/SideBySide.h"

namespace {

using viewer::atom;

// A file in the folder for temporary files, gone at the end of the scope.
class TestFile {
 public:
  // Without bytes the constructor writes nothing, and the object just provides a path for a save
  // to fill.
  explicit TestFile(const std::string& bytes = "")
      : name_(viewer::temporaryPlatformPath("pdf")), path_(viewer::newLocalPath(name_)) {
    if (!bytes.empty()) viewer::writeWholeFile(name_, bytes);
  }
  // The path is needed to remove the file, so it is released last.
  ~TestFile() {
    HavrSupport::removeFile(nullptr, path_);
    viewer::releasePath(nullptr, path_);
  }
  // A copy would remove the same file and release the same path a second time.
  TestFile(const TestFile&) = delete;
  TestFile& operator=(const TestFile&) = delete;

  const std::string& name() const { return name_; }
  HSPath path() const { return path_; }
  // Reads from the disk at each call, so a test sees what the latest save has left there.
  std::string bytes() const { return viewer::readWholeFile(nullptr, path_); }
  // Each successful call needs a closeDocument of its own, also when it returns a document that
  // was open already.
  PDDoc open(PDModel::AuthenticateProcedure* authenticate = nullptr) const {
    return PDModel::openDocument(path_, nullptr, authenticate, true);
  }

 private:
  // Must stay before path_: members are initialised in the order of their declaration, and path_
  // is made from the name.
  std::string name_;
  HSPath path_;
};

// A page with two notes. /Inner is a direct value in direct values.
std::string twoNotes() {
  // Objects are numbered in the order they are added: 2 is the page tree, 3 the page, 4 and 5 the
  // notes, 6 the contents and 7 the catalog. Tests rely on these numbers and on the exact text,
  // for example when they search for "4 0 obj".
  PdfText text;
  text.add("null");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Contents 6 0 R /Annots [4 0 R 5 0 R] >>");
  text.add("<< /Type /Annot /Subtype /Text /Rect [0 0 20 20] /Contents (First) /A << /B [ << /Inner 1 >> ] >> >>");
  text.add("<< /Type /Annot /Subtype /Text /Rect [0 0 20 20] /Contents (Second) >>");
  text.addStream("", "0 0 10 10 re f");
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  return text.file(7, "/ID [<31323334> <35363738>]");
}

std::string rewritten(const std::string& bytes, const std::function<void(QPDFWriter&)>& set) {
  QPDF pdf;
  // qpdf reads from these bytes when it needs them and makes no copy, so they have to outlive pdf.
  pdf.processMemoryFile("test", bytes.data(), bytes.size());
  QPDFWriter writer(pdf);
  // The output has to be chosen before the caller sets its options, and the options before write,
  // which produces the whole file at once.
  writer.setOutputMemory();
  set(writer);
  writer.write();
  const auto buffer = writer.getBufferSharedPointer();
  return {reinterpret_cast<const char*>(buffer->getBuffer()), buffer->getSize()};
}

// Answers what "qpdf --check" finds wrong with the file.
std::string faultsOf(const TestFile& file, const char* password = "") {
  std::string faults;
  const auto logger = QPDFLogger::create();
  // The check also reports on files that are in order. That is thrown away, so an empty answer
  // means neither warning nor error.
  logger->setInfo(logger->discard());
  // The pipeline appends to faults by reference, so the string is complete only after the job has
  // run.
  const auto text = std::make_shared<Pl_String>("faults", nullptr, faults);
  logger->setWarn(text);
  logger->setError(text);
  QPDFJob job;
  job.setLogger(logger);
  job.config()->inputFile(file.name())->password(password)->check()->checkConfiguration();
  job.run();
  return faults;
}

// All that the catalog leads to, in an order that has nothing to do with the numbers in the file.
std::string graphOf(const std::string& bytes) {
  QPDF pdf;
  pdf.processMemoryFile("test", bytes.data(), bytes.size());
  std::vector<QPDFObjectHandle> met;
  std::string text;
  const std::function<void(QPDFObjectHandle, bool)> add = [&](QPDFObjectHandle object, bool isInside) {
    // An indirect object inside another is written as its place in met, not as its number. The
    // catalog has place 0 and the first object found after it becomes @1, so two files with
    // different numbering give the same text. A reference to nothing is written like a plain null.
    if (isInside && object.isIndirect() && !object.isNull()) {
      const auto known = std::ranges::find(met, object.getObjGen(), &QPDFObjectHandle::getObjGen);
      // For an object not met before, the distance is the present size of met, which is the place
      // it gets on the next line.
      text += " @" + std::to_string(known - met.begin());
      if (known == met.end()) met.push_back(object);
    } else if (object.isStream()) {
      // One writer may store the length directly and another by reference, which says nothing
      // about the contents. The raw data is compared instead.
      object.getDict().removeKey("/Length");
      add(object.getDict(), true);
      const auto data = object.getRawStreamData();
      text.append(reinterpret_cast<const char*>(data->getBuffer()), data->getSize());
    } else if (object.isDictionary()) {
      // The map is sorted by key, so the order of the entries in the file does not matter.
      for (const auto& [key, value] : object.getDictAsMap()) {
        text += key;
        add(value, true);
      }
    } else if (object.isArray()) {
      text += '[';
      for (const QPDFObjectHandle& item : object.getArrayAsVector()) add(item, true);
      text += ']';
    } else {
      text += ' ' + object.unparseResolved();
    }
  };
  met.push_back(pdf.getRoot());
  // Goes by index because add appends to met during the loop, which may move its elements. The
  // loop ends when no object leads to a new one.
  for (size_t next = 0; next < met.size(); ++next) {
    text += "\n";
    // With false the object itself is written out; with true it would merely refer to itself.
    add(met[next], false);
  }
  return text;
}

MoxObj get(MoxObj container, const char* key) { return Mox::entryValue(container, atom(key)); }
void put(MoxObj container, const char* key, MoxObj value) { Mox::putEntry(container, atom(key), value); }
MoxObj text(MoxDoc store, const std::string& value) {
  return Mox::newString(store, false, value.data(), int32_t(value.size()));
}
// Looks at the first entry of /Kids only, which is enough for files with a single page. It starts
// from the catalog each time, so a replaced array is noticed.
MoxObj annotationsOf(PDDoc document) {
  const MoxObj pages = get(Mox::documentCatalog(PDModel::objectStore(document)), "Pages");
  return get(Mox::elementValue(get(pages, "Kids"), 0), "Annots");
}
MoxObj annotation(PDDoc document, int32_t index) { return Mox::elementValue(annotationsOf(document), index); }
std::string contentsOf(MoxObj annotation) {
  int32_t length = 0;
  return Mox::stringValue(get(annotation, "Contents"), &length);
}
// Without a path the document goes to the file it belongs to. With flags 0 the changes of a file
// in good order are added behind its old bytes, whereas kSaveFull writes the file anew.
void save(PDDoc document, uint32_t flags = 0, HSPath path = nullptr) {
  PDSaveParameters parameters;
  parameters.flags = flags;
  parameters.newPath = path;
  PDModel::saveDocumentWithParameters(document, &parameters);
}

TEST(Saving, tellsHowFarItIsWhicheverWriterIsUsed) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /Data [4 0 R 5 0 R 6 0 R 7 0 R] >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] >>");
  // Two million bytes in all, so that a writer has enough to do to report several steps. /Data in
  // the catalog leads to these streams, so a full save has to write them.
  for (int i = 0; i < 4; ++i) text.addStream("", std::string(500'000, char('a' + i)));
  const TestFile file(text.file(1));
  const PDDoc document = file.open();
  for (const uint32_t flags : std::initializer_list<uint32_t>{kSaveFull, kSaveFull | kSaveLinearized}) {
    // A new set for each writer, as the steps of the first would otherwise hide a second one that
    // reports nothing.
    std::set<int32_t> steps;
    const HSProgressMonitor monitor{
        .setValue = [](int32_t value, void* seen) { static_cast<std::set<int32_t>*>(seen)->insert(value); }};
    PDSaveParameters parameters;
    parameters.flags = flags;
    parameters.monitor = &monitor;
    parameters.monitorData = &steps;
    PDModel::saveDocumentWithParameters(document, &parameters);
    // The set holds distinct values in rising order, so this asks for real progress and the next
    // line for the highest value reported.
    EXPECT_GE(steps.size(), 3u) << flags;
    EXPECT_LE(*steps.rbegin(), 100) << flags;
  }
  PDModel::closeDocument(document);
}

// Runs each kind of file through each kind of save, twice in a row on the same open document, and
// then reads it afresh.
TEST(Saving, changesComeBackWhateverTheFileAndTheSave) {
  const std::string plain = twoNotes();
  const std::string packed = rewritten(plain, [](auto& writer) { writer.setObjectStreamMode(qpdf_o_generate); });
  // Some of these files are damaged on purpose. In the packed file the last object holds the
  // cross-reference table, so cutting at its " 0 obj" loses the table and leaves a bare number at
  // the end. One case then goes on from that number with an object stream that breaks off.
  const struct {
    const char* name;
    std::string bytes;
  } files[] = {
      {"plain", plain},
      {"with object streams", packed},
      {"protected, with object streams", rewritten(plain,
                                                   [](auto& writer) {
                                                     writer.setObjectStreamMode(qpdf_o_generate);
                                                     writer.setR4EncryptionParametersInsecure(
                                                         "", "owner", true, true, true, true, true, true, qpdf_r3p_full,
                                                         true, true);
                                                   })},
      {"linearized", rewritten(plain, [](auto& writer) { writer.setLinearization(true); })},
      {"for reading only", rewritten(plain,
                                     [](auto& writer) {
                                       writer.setR6EncryptionParameters("", "owner", true, true, true, true, true, true,
                                                                        qpdf_r3p_full, true);
                                     })},
      {"with a wrong table", plain.substr(0, plain.rfind("startxref")) + "startxref\n7\n%%EOF\n"},
      {"with object streams and no table", packed.substr(0, packed.rfind(" 0 obj"))},
      {"cut in an object stream", packed.substr(0, packed.rfind(" 0 obj")) + " 0 obj\n<< /Type /ObjStm /N 1"},
      {"with a faulty object",
       [&] {
         std::string bytes = plain;
         // Eight characters replace eight, so the offsets in the table stay right and only this
         // one object is faulty.
         bytes.replace(bytes.find("/Inner 1"), 8, "/Inner )");
         return bytes;
       }()},
  };
  for (const auto& [name, bytes] : files) {
    for (const uint32_t flags : {0u, uint32_t(kSaveFull), kSaveFull | kSaveLinearized | kSaveCollectGarbage}) {
      SCOPED_TRACE(std::string(name) + ", flags " + std::to_string(flags));
      const TestFile file(bytes);
      const PDDoc document = file.open();
      const MoxDoc store = PDModel::objectStore(document);
      // Taken once and used across both saves, which must not make the handle stale or put another
      // object in its place.
      const MoxObj first = annotation(document, 0);
      for (const char* contents : {"once", "twice"}) {  // the document goes on with its handles
        put(first, "Contents", text(store, contents));
        const MoxObj added = Mox::newDictionary(store, true, 0);
        put(added, "Type", Mox::newName(store, false, atom("Annot")));
        put(added, "Subtype", Mox::newName(store, false, atom("Text")));
        put(added, "Contents", text(store, std::string("added ") + contents));
        put(added, "IRT", first);
        // In a PDF file #41 stands for the letter A. The writer has to escape the number sign
        // itself, or this key would come back as A.
        put(added, "#41", Mox::newName(store, false, atom("#41 b")));
        Mox::putElement(annotationsOf(document), kMoxArrayEnd, added);
        EXPECT_TRUE(PDModel::documentFlags(document) & kDocNeedsSave);
        save(document, flags);
        // No flag may remain, also when the file was damaged and had to be repaired on opening.
        EXPECT_EQ(PDModel::documentFlags(document), 0u);
        EXPECT_EQ(annotation(document, 0), first);
        EXPECT_EQ(faultsOf(file), "");
      }
      PDModel::closeDocument(document);

      const PDDoc again = file.open();
      // Two notes from the file and one added before each save make four. So index 2 was added
      // once and index 3 twice.
      EXPECT_EQ(Mox::arrayLength(annotationsOf(again)), 4);
      EXPECT_EQ(contentsOf(annotation(again, 0)), "twice");
      EXPECT_EQ(contentsOf(annotation(again, 2)), "added once");
      // The link must lead to the note itself and not to a copy of it.
      EXPECT_EQ(get(annotation(again, 3), "IRT"), annotation(again, 0));
      EXPECT_EQ(Mox::nameValue(get(annotation(again, 3), "#41")), atom("#41 b"));
      PDModel::closeDocument(again);
    }
  }
}

// The input is packed by qpdf first, so that the save meets object streams and has to write its
// own.
TEST(Saving, aNewFileKeepsObjectStreamsAndAllThatIsInThem) {
  constexpr int kChapters = 250;  // more than one stream holds
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /Data [5 0 R 6 0 R 7 0 R] /Outlines << /First 8 0 R >> >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Contents 4 0 R >>");
  // The length is given by reference: object 7 holds 14, the number of bytes in "0 0 10 10 re f".
  text.add("<< /Length 7 0 R >>\nstream\n0 0 10 10 re f\nendstream");
  text.add("<< /Type /Sig /ByteRange [0 1 2 3] /Contents <00> >>");
  // Gathers what is easily lost in rewriting: escaped bytes, a space in a name, a number without a
  // leading zero, a reference to no object, one to the array itself and one back to the catalog.
  text.add("[(\\)\\000\\377) << /A /b#20c >> -.5 null 999 0 R 6 0 R 1 0 R]");
  text.add("14");
  // Chapter 0 is object 8 and names object 9 as its next. Chapter 249 is object 257 and leads to
  // 258, the entry added after the loop.
  for (int chapter = 0; chapter < kChapters; ++chapter)
    text.add("<< /Title (" + std::to_string(chapter) + ") /Next " + std::to_string(chapter + 9) + " 0 R >>");
  text.add("<< /Title (End) /Dest [3 0 R /Fit] >>");
  std::string packed = rewritten(text.file(1), [](auto& writer) { writer.setObjectStreamMode(qpdf_o_generate); });
  // The header keeps its eight characters, so no offset moves. It now claims a version older than
  // object streams, and the save has to raise it.
  packed.replace(0, 8, "%PDF-1.4");

  const TestFile file(packed);
  const PDDoc document = file.open();
  save(document, kSaveFull);
  PDModel::closeDocument(document);
  const std::string bytes = file.bytes();
  EXPECT_TRUE(bytes.starts_with("%PDF-1.5")) << "the first version that has them";
  // Titles inside compressed object streams cannot be found as plain text. One that shows up was
  // written outside of them.
  EXPECT_EQ(bytes.find("/Title"), bytes.npos);
  EXPECT_NE(bytes.find("/ByteRange"), bytes.npos) << "a signature is found by its place in the file";
  // The numbers of the objects may change in a full save, but what the catalog leads to may not.
  EXPECT_EQ(graphOf(bytes), graphOf(packed));
  EXPECT_EQ(faultsOf(file), "");

  QPDF reread;  // it finds objects by their numbers; other readers trust the table to tell their places
  reread.processMemoryFile("saved", bytes.data(), bytes.size());
  std::map<int, std::set<int>> places;
  // Entries of type 2 are objects inside an object stream. They give the number of that stream and
  // the index within it.
  for (const auto& [object, place] : reread.getXRefTable())
    if (place.getType() == 2) places[place.getObjStreamNumber()].insert(place.getObjStreamIndex());
  EXPECT_GT(places.size(), 1u);
  // The highest index plus one must be the count the stream states: with /N 100 the table has to
  // reach index 99.
  for (const auto& [stream, taken] : places)
    EXPECT_EQ(*taken.rbegin() + 1, reread.getObject(stream, 0).getDict().getKey("/N").getIntValue());
}

// Each case changes something inside direct values of the first note.
TEST(Saving, changesInDirectValuesAreNotForgotten) {
  const std::function<void(MoxObj, MoxDoc)> changes[] = {
      [](MoxObj note, MoxDoc store) {
        put(Mox::elementValue(get(get(note, "A"), "B"), 0), "Inner", text(store, "changed"));
      },
      [](MoxObj note, MoxDoc store) {
        // The array is put into the dictionary before the dictionary is put into the note. A later
        // change to the array has to find its way up through both.
        const MoxObj outer = Mox::newDictionary(store, false, 0), inner = Mox::newArray(store, false, 0);
        put(outer, "Inner", inner);
        put(note, "New", outer);
        // Forgets that the note was changed by the insertion, so that only the next line can cause
        // it to be written.
        viewer::ObjectStore::of(store).forgetChanges();
        Mox::putElement(inner, 0, text(store, "changed"));
      },
      [](MoxObj note, MoxDoc store) {
        const MoxObj inner = Mox::newArray(store, false, 0);
        QPDFObjectHandle dictionary = viewer::objectOf(note);
        dictionary.replaceKey("/New", viewer::objectOf(inner));  // as code of the host does it
        // The dictionary was changed behind the back of Mox, so the store has to be told. From
        // this it must also learn that the array now belongs to the note.
        viewer::ObjectStore::of(store).changed(dictionary);
        viewer::ObjectStore::of(store).forgetChanges();
        Mox::putElement(inner, 0, text(store, "changed"));
      },
      [](MoxObj note, MoxDoc store) {
        const MoxObj moved = get(note, "A");
        const MoxObj other = get(get(note, "P"), "Annots");
        Mox::removeEntry(note, atom("A"));
        // The value moves from the first note to the second. The change below has to mark the
        // second one, which is its owner now.
        put(Mox::elementValue(other, 1), "A", moved);
        viewer::ObjectStore::of(store).forgetChanges();
        put(moved, "Key", text(store, "changed"));
      },
  };
  for (const auto& change : changes) {
    const TestFile file(twoNotes());
    const PDDoc document = file.open();
    // Gives the note a way to its page, by which the last case finds the second note.
    put(annotation(document, 0), "P",
        Mox::elementValue(get(get(Mox::documentCatalog(PDModel::objectStore(document)), "Pages"), "Kids"), 0));
    change(annotation(document, 0), PDModel::objectStore(document));
    save(document);
    PDModel::closeDocument(document);
    // A save with flags 0 writes the changed object as plain text, so the new string can be
    // searched for. The number in the message is the index of the case.
    EXPECT_NE(file.bytes().rfind("(changed)"), std::string::npos) << &change - changes;
    EXPECT_TRUE(file.bytes().starts_with(twoNotes())) << "a small change keeps the old contents as they are";
  }
}

TEST(Saving, whatAFullSaveLeftOutStaysOut) {
  const TestFile file(twoNotes());
  const PDDoc document = file.open();
  Mox::removeElement(annotationsOf(document), 1);
  save(document, kSaveFull);
  // The second save adds to the file that the full save has just made. It must not bring back the
  // note that was left out there.
  put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), "later"));
  save(document);
  EXPECT_EQ(file.bytes().find("(Second)"), std::string::npos);
  EXPECT_NE(file.bytes().find("(later)"), std::string::npos);
  EXPECT_EQ(faultsOf(file), "");
  PDModel::closeDocument(document);
}

TEST(Saving, aDeletedCommentComesBackIntoACleanFileOnlyWithItself) {
  const TestFile file(twoNotes());
  const PDDoc document = file.open();
  const MoxObj reply = annotation(document, 0), deleted = annotation(document, 1);
  // The reply is tied to the very note that gets deleted, by a link and as a member of its group.
  // Writing the link as it stands would pull the deleted note into the file.
  put(reply, "IRT", deleted);
  put(reply, "RT", Mox::newName(PDModel::objectStore(document), false, viewer::atom("Group")));
  const PDPage page = PDModel::acquirePage(document, 0);
  const PDAnnot comment = PDModel::annotationAt(page, 1);
  PDModel::removeAnnotation(page, 1);
  save(document, kSaveFull);
  // The small save after the full one must not slip the deleted note in either.
  save(document);
  EXPECT_EQ(file.bytes().find("(Second)"), std::string::npos);
  EXPECT_EQ(file.bytes().find("/Group"), std::string::npos) << "it is no member of anything";

  // The document has kept /IRT and /RT in memory while the files lacked them. Once the note is
  // back on the page, the next save writes both again.
  PDModel::addAnnotation(page, PDModel::kAtEnd, comment);
  PDModel::releasePage(page);
  save(document);
  PDModel::closeDocument(document);
  const PDDoc again = file.open();
  EXPECT_EQ(contentsOf(get(annotation(again, 0), "IRT")), "Second");
  EXPECT_TRUE(get(annotation(again, 0), "RT"));
  PDModel::closeDocument(again);
}

TEST(Saving, whatAnswersADeletedCommentIsSavedAsACommentOfItsOwn) {
  const TestFile file(twoNotes());
  const PDDoc document = file.open();
  put(annotation(document, 0), "IRT", annotation(document, 1));
  // Puts the link into the file first, so that the save after the deletion has to take it out
  // again.
  save(document);
  const auto answersInFile = [&] {
    save(document);
    // Reads a copy under another name, since opening the file itself would return the document
    // that is still open.
    const TestFile copy(file.bytes());
    const PDDoc again = copy.open();
    const bool answers = bool(get(annotation(again, 0), "IRT"));
    PDModel::closeDocument(again);
    return answers;
  };
  const PDPage page = PDModel::acquirePage(document, 0);
  const PDAnnot comment = PDModel::annotationAt(page, 1);
  PDModel::removeAnnotation(page, 1);
  EXPECT_FALSE(answersInFile()) << "other programs may hide what answers a comment on no page";
  PDModel::addAnnotation(page, PDModel::kAtEnd, comment);
  PDModel::releasePage(page);
  EXPECT_TRUE(answersInFile());
  PDModel::closeDocument(document);
}

TEST(Saving, objectsKeepTheirGeneration) {
  std::string bytes = twoNotes();
  // Gives the first note generation 2 in the reference and in the object's header. Both
  // replacements keep the length, so the offsets in the table remain true.
  bytes.replace(bytes.find("[4 0 R"), 6, "[4 2 R").replace(bytes.find("4 0 obj"), 7, "4 2 obj");
  constexpr size_t kRow = 20;
  // A row of the table has 20 bytes: ten digits of offset, a space, five digits of generation and
  // the rest. The row of object 4 starts 4 * 20 bytes after that of object 0, and byte 15 in it is
  // the last digit of the generation.
  bytes[bytes.find("0000000000 65535") + 4 * kRow + 15] = '2';
  const TestFile file(bytes);
  const PDDoc document = file.open();
  put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), "changed"));
  // Makes the save write a new reference to the note, which has to carry generation 2 as well.
  put(annotation(document, 1), "IRT", annotation(document, 0));
  save(document);
  PDModel::closeDocument(document);
  EXPECT_TRUE(file.bytes().starts_with(bytes));
  EXPECT_EQ(faultsOf(file), "");
  const PDDoc again = file.open();
  EXPECT_EQ(contentsOf(get(annotation(again, 1), "IRT")), "changed");
  PDModel::closeDocument(again);
}

TEST(Saving, aFailedSaveLeavesFileAndDocumentAsTheyWere) {
  const TestFile file(twoNotes());
  const PDDoc document = file.open();
  put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), "unsaved"));
  const HSPath nowhere = viewer::newLocalPath("/no/such/folder/file.pdf");
  // The folder does not exist, so the save fails for want of a place to write to.
  EXPECT_FALSE(viewer::shielded([&] { save(document, 0, nowhere); }));
  viewer::releasePath(nullptr, nowhere);
  // Whoever hears how far it is may stop it.
  const HSProgressMonitor stop{.setValue = [](int32_t, void*) { viewer::raise(viewer::kErrorNeedsNoMessage); }};
  for (const uint32_t flags : {uint32_t(0), uint32_t(kSaveFull), uint32_t(kSaveLinearized)}) {
    PDSaveParameters parameters;
    parameters.flags = flags;
    parameters.monitor = &stop;
    EXPECT_FALSE(viewer::shielded([&] { PDModel::saveDocumentWithParameters(document, &parameters); })) << flags;
  }
  // The change still counts as unsaved after four failures, and the plain save below has to
  // succeed with it.
  EXPECT_EQ(PDModel::documentFlags(document), kDocNeedsSave);
  EXPECT_EQ(file.bytes(), twoNotes());
  save(document);
  EXPECT_NE(file.bytes(), twoNotes());
  PDModel::closeDocument(document);
}

TEST(Saving, replacesNoFileThatWasWrittenMeanwhile) {
  for (const std::string before : {"", "old"}) {
    const TestFile file(twoNotes()), target(before);
    const PDDoc document = file.open();
    // Writes to the target from within the save, so the target changes after the save has begun
    // and before it could be replaced.
    const HSProgressMonitor others{.setValue = [](int32_t, void* name) {
      viewer::writeWholeFile(*static_cast<const std::string*>(name), "of others");
    }};
    // A copy that is not const, because the monitor's data is passed as a plain void pointer.
    std::string name = target.name();
    PDSaveParameters parameters;
    parameters.newPath = target.path();
    parameters.monitor = &others;
    parameters.monitorData = &name;
    EXPECT_FALSE(viewer::shielded([&] { PDModel::saveDocumentWithParameters(document, &parameters); }));
    EXPECT_EQ(viewer::lastErrorCode(), kErrorFileChanged);
    EXPECT_EQ(target.bytes(), "of others");
    // With no monitor to interfere, a second try to the same path goes through: the refusal holds
    // for one save only.
    save(document, 0, target.path());
    EXPECT_NE(target.bytes(), "of others");
    PDModel::closeDocument(document);
  }
}

// All have opened the same file. Who comes second is told so, and the first one's work is not gone.
TEST(Saving, ofSeveralViewersAtOnceOneSucceeds) {
  constexpr int kViewers = 6, kRounds = 8;
  const TestFile file(twoNotes());
  for (int round = 0; round < kRounds; ++round) {
    const PDDoc document = file.open();
    // Each viewer writes its own number into the note, which later tells whose save is in the
    // file.
    const std::vector<bool> isSaved = sideBySide(kViewers, [&](int number) {
      put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), std::to_string(number)));
      // False stands only for a viewer who was told that the file has changed. Another kind of
      // failure counts as true, so that beside a real winner the count below would be 2.
      return viewer::shielded([&] { save(document); }) || viewer::lastErrorCode() != kErrorFileChanged;
    });
    PDModel::closeDocument(document);
    ASSERT_EQ(std::ranges::count(isSaved, true), 1);
    const PDDoc after = file.open();
    // The note holds the winner's number, for example "3", and isSaved[3] must be true. A viewer
    // who was refused must not have left its text there.
    EXPECT_TRUE(isSaved[std::stoul(contentsOf(annotation(after, 0)))]);
    PDModel::closeDocument(after);
  }
}

// A save does not hold all that it writes: the file is made of pieces.
TEST(Saving, manyChangesReachEachKindOfFileWhole) {
  constexpr int kObjects = 400, kLength = 4000;
  // The number in front makes each text different, so a piece that is lost or put in the wrong
  // place shows up.
  const auto contents = [](int number) { return std::to_string(number) + std::string(kLength, 'x'); };
  for (const auto& set : std::initializer_list<std::function<void(QPDFWriter&)>>{
           [](QPDFWriter&) {}, [](QPDFWriter& writer) { writer.setObjectStreamMode(qpdf_o_generate); },
           [](QPDFWriter& writer) {
             writer.setR6EncryptionParameters("", "owner", true, true, true, true, true, true, qpdf_r3p_full, true);
           }}) {
    const TestFile file(rewritten(twoNotes(), set));
    const PDDoc document = file.open();
    const MoxDoc store = PDModel::objectStore(document);
    const MoxObj all = Mox::newArray(store, true, kObjects);
    // The array is attached while still empty. All that is added to it afterwards has to be saved
    // as well.
    put(annotation(document, 0), "All", all);
    for (int i = 0; i < kObjects; ++i) {
      const MoxObj added = Mox::newDictionary(store, true, 1);
      put(added, "Contents", text(store, contents(i)));
      Mox::putElement(all, kMoxArrayEnd, added);
    }
    save(document);
    PDModel::closeDocument(document);

    EXPECT_EQ(faultsOf(file), "");
    const PDDoc again = file.open();
    // Takes samples from the start, the middle and the very end of the list.
    for (const int i : {0, 63, 64, 250, kObjects - 1})
      EXPECT_EQ(contentsOf(Mox::elementValue(get(annotation(again, 0), "All"), i)), contents(i));
    PDModel::closeDocument(again);
  }
}

TEST(Saving, whatServersLeaveBehindTheEndDoesNoHarm) {
  const auto packed = [](QPDFWriter& writer) { writer.setObjectStreamMode(qpdf_o_generate); };
  // More than 5000 bytes follow the end marker, so a search through just the last stretch of the
  // file would not find it.
  const TestFile file(rewritten(twoNotes(), packed) + "<!-- an object was not found -->" + std::string(5000, '\0'));
  PDDoc document = file.open();
  EXPECT_EQ(PDModel::documentFlags(document), 0u) << "nothing is wrong with it";
  put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), "new"));
  save(document);
  PDModel::closeDocument(document);
  EXPECT_EQ(faultsOf(file), "");
  document = file.open();
  EXPECT_EQ(contentsOf(annotation(document, 0)), "new");
  PDModel::closeDocument(document);
}

TEST(Saving, aVersionThatLostItsEndIsNotPassedOver) {
  const auto packed = [](QPDFWriter& writer) { writer.setObjectStreamMode(qpdf_o_generate); };
  for (const std::string& bytes : {twoNotes(), rewritten(twoNotes(), packed)}) {
    const TestFile file(bytes);
    const PDDoc document = file.open();
    put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), "Newer"));
    save(document);
    PDModel::closeDocument(document);
    // Five bytes spoil the end marker of the version added last, and thirty reach further into it.
    // The version before it is still complete with an end of its own, but falling back to that one
    // would give "First" instead of "Newer".
    for (const size_t lost : {5u, 30u}) {
      const TestFile cut(file.bytes().substr(0, file.bytes().size() - lost));
      const PDDoc opened = cut.open();
      EXPECT_EQ(contentsOf(annotation(opened, 0)), "Newer") << lost;
      EXPECT_EQ(contentsOf(annotation(opened, 1)), "Second") << lost;
      // Saving what was opened from the damaged copy has to leave a file without faults.
      save(opened);
      PDModel::closeDocument(opened);
      EXPECT_EQ(faultsOf(cut), "");
    }
  }
}

TEST(Saving, aCopyLeavesTheDocumentOnItsFile) {
  const TestFile file(twoNotes()), copy, elsewhere;
  const PDDoc document = file.open();
  // Element 0 is the identifier that stays with the document, element 1 the one that changes with
  // a save. The call returns the number of bytes it has filled in.
  const auto identifier = [&](int32_t element) {
    uint8_t bytes[256];
    return std::string(reinterpret_cast<char*>(bytes),
                       size_t(PDModel::documentIdentifier(document, element, bytes, 256)));
  };
  const auto isTiedTo = [&](const TestFile& one) {
    // The path is handed out to the caller, who has to release it.
    const HSPath path = HavrSupport::filePath(PDModel::documentFile(document));
    const bool same = HavrSupport::isSamePath(nullptr, path, one.path());
    HavrSupport::releasePath(nullptr, path);
    return same;
  };
  EXPECT_EQ(identifier(0), "1234");
  EXPECT_EQ(identifier(1), "5678");
  put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), "changed"));
  save(document, kSaveFull | kSaveCopy, copy.path());
  EXPECT_TRUE(isTiedTo(file));
  // The copy holds the change but the document's own file does not, so the document still needs
  // saving. The second identifier changes all the same.
  EXPECT_EQ(PDModel::documentFlags(document), kDocNeedsSave);
  EXPECT_EQ(identifier(0), "1234");
  EXPECT_NE(identifier(1), "5678");

  // Without kSaveCopy the document moves to the new file and is unchanged there. The file it came
  // from keeps its first contents through both saves.
  save(document, kSaveFull, elsewhere.path());
  EXPECT_TRUE(isTiedTo(elsewhere));
  EXPECT_EQ(PDModel::documentFlags(document), 0u);
  EXPECT_EQ(file.bytes(), twoNotes());
  PDModel::closeDocument(document);
}

// A document's own changes stay on the disk, and later saves build on them, but not on what others made of the file.
TEST(Saving, changesAreAddedToTheFileOnlyWhileItIsAsItWasWritten) {
  for (const bool isSpoilt : {false, true}) {
    const TestFile file(twoNotes()), saved, elsewhere;
    const PDDoc document = file.open();
    // From here on the document belongs to saved, and the two changes below are added to that
    // file.
    save(document, kSaveFull, saved.path());
    for (const char* contents : {"changed", "changed again"}) {
      put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), contents));
      save(document);
    }
    const std::string written = saved.bytes();
    // Overwrites the file with as many bytes as it had, so its size alone does not give the change
    // away.
    if (isSpoilt) std::ofstream(saved.name()) << std::string(written.size(), '%');
    put(annotation(document, 1), "Contents", text(PDModel::objectStore(document), "elsewhere"));
    save(document, 0, elsewhere.path());
    PDModel::closeDocument(document);

    // Compares up to the first "startxref", which is the body written by the full save. It is
    // taken over if the file is as it was left, and otherwise the new file must not begin with it.
    EXPECT_EQ(elsewhere.bytes().starts_with(written.substr(0, written.find("startxref"))), !isSpoilt);
    EXPECT_EQ(faultsOf(elsewhere), "");
    const PDDoc again = elsewhere.open();
    // Both changes have to arrive in either case, although the spoilt file no longer holds the
    // first one.
    EXPECT_EQ(contentsOf(annotation(again, 0)), "changed again");
    EXPECT_EQ(contentsOf(annotation(again, 1)), "elsewhere");
    PDModel::closeDocument(again);
  }
}

// People make several documents at once from one template.
TEST(Saving, noWishForACleanFileBreaksASignatureWhereverItHangs) {
  // Each case hangs the signature, object 4, in another place. With /Annots [7 0 R] the way is
  // longest: widget 7 has no value, but its parent 6 does, and that leads to 4. In the last case
  // the field has no value, so the file may be rewritten.
  const struct {
    const char *catalog, *page;
    bool isSigned = true;
  } cases[] = {{"/AcroForm << /Fields [5 0 R] >>", ""},
               {"/AcroForm 9 0 R", ""},
               {"/AcroForm << /Fields [6 0 R] >>", ""},
               {"", "/Annots [5 0 R]"},
               {"", "/Annots 8 0 R"},
               {"/AcroForm << /Fields [10 0 R] >>", "/Annots [7 0 R]"},
               {"/Perms << /DocMDP 4 0 R >>", ""},
               {"/AcroForm << /Fields [10 0 R] >>", "/Annots [10 0 R]", false}};
  for (const auto& [catalog, page, isSigned] : cases) {
    SCOPED_TRACE(std::string(catalog) + page);
    PdfText text;
    text.add(std::string("<< /Type /Catalog /Pages 2 0 R ") + catalog + " >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
    text.add(std::string("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] ") + page + " >>");
    text.add("<< /Type /Sig /ByteRange [0 1 2 3] /Contents <00> >>");
    text.add("<< /Subtype /Widget /FT /Sig /T (a) /Rect [0 0 9 9] /V 4 0 R >>");
    text.add("<< /FT /Sig /T (b) /V 4 0 R /Kids [7 0 R] >>");
    text.add("<< /Subtype /Widget /Rect [0 0 9 9] /Parent 6 0 R >>");
    text.add("[5 0 R]");
    text.add("<< /Fields 8 0 R >>");
    text.add("<< /Subtype /Widget /FT /Sig /T (c) /Rect [0 0 9 9] >>");  // nobody has signed yet
    const TestFile file(text.file(1)), copy, clean;
    const PDDoc document = file.open();
    save(document, kSaveFull | kSaveLinearized | kSaveCollectGarbage | kSaveCopy, copy.path());
    // A signature covers the bytes as they are, so a signed file has to be kept whole at the start
    // of the new one, whatever the flags ask for.
    EXPECT_EQ(copy.bytes().starts_with(text.file(1)), isSigned);
    // The wish for a full save may also come from the document instead of the caller, and a
    // signature has to withstand that too.
    PDModel::setDocumentFlags(document, kDocNeedsFullSave);
    save(document);
    EXPECT_EQ(file.bytes().starts_with(text.file(1)), isSigned);

    int32_t kind = 0;
    EXPECT_EQ(PDModel::needsConsent(document, &kind), isSigned);
    viewer::noteRedaction(viewer::documentOf(document));  // who has consented loses them all
    save(document, 0, clean.path());
    EXPECT_EQ(clean.bytes().find("/ByteRange"), std::string::npos);
    PDModel::closeDocument(document);
  }
}

TEST(Saving, newFilesAreNeverTakenForEachOther) {
  std::set<std::string> permanent, instance;
  for (int copy = 0; copy < 3; ++copy) {
    // The same bytes in each round, without identifiers. So identifiers made from the contents
    // alone would be equal and the test would fail.
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
    text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] >>");
    const TestFile file(text.file(1)), saved;
    const PDDoc document = file.open();
    // One copy is linearized, so that both ways of writing have to come up with new identifiers.
    save(document, copy == 0 ? kSaveFull | kSaveLinearized : kSaveFull, saved.path());
    const auto [first, second] = viewer::identifiersOf(viewer::documentOf(document));
    permanent.insert(first);
    instance.insert(second);
    QPDF reread;
    reread.processMemoryFile("saved", saved.bytes().data(), saved.bytes().size());
    // What the document says of itself must agree with the trailer of the file it has written.
    EXPECT_EQ(reread.getTrailer().getKey("/ID").getArrayItem(1).getStringValue(), second);
    PDModel::closeDocument(document);
  }
  EXPECT_EQ(permanent.size(), 3u);
  EXPECT_EQ(instance.size(), 3u);
}

TEST(Documents, aFileIsOpenOnce) {
  const TestFile file(twoNotes());
  const PDDoc document = file.open();
  EXPECT_EQ(file.open(), document);
  // Two calls of open have made the count 2. It falls to 1 here, rises to 2 and falls to 1 again,
  // so the document is still there when it is looked up. The second closeDocument ends it.
  PDModel::releaseDocument(document);
  PDModel::retainDocument(document);
  PDModel::closeDocument(document);
  EXPECT_EQ(PDModel::documentFromObjectStore(PDModel::objectStore(document)), document);
  PDModel::closeDocument(document);
  // The handle is dead now, and using it must raise an error. It must not stand for the document
  // opened next either.
  EXPECT_FALSE(viewer::shielded([&] { PDModel::retainDocument(document); }));
  const PDDoc later = file.open();
  EXPECT_NE(later, document);
  PDModel::closeDocument(later);
}

TEST(Documents, protectedFilesWaitForTheirPassword) {
  const TestFile file(rewritten(twoNotes(), [](auto& writer) {
    writer.setR6EncryptionParameters("secret", "owner", true, true, true, true, true, true, qpdf_r3p_full, true);
  }));
  EXPECT_FALSE(viewer::shielded([&] { file.open(); }));
  // Asked right after the failure, before another one can replace the message.
  EXPECT_NE(std::string(viewer::lastErrorMessage()).find("password"), std::string::npos);
  // The procedure is called with the document still locked, and its answer decides whether opening
  // goes on.
  EXPECT_FALSE(viewer::shielded([&] { file.open([](PDDoc document) { return viewer::unlock(document, "wrong"); }); }));

  const PDDoc document = file.open([](PDDoc locked) { return viewer::unlock(locked, "secret"); });
  EXPECT_EQ(PDModel::securityHandlerName(document), atom("Standard"));
  put(annotation(document, 0), "Contents", text(PDModel::objectStore(document), "changed"));
  save(document);
  PDModel::closeDocument(document);
  // The check needs the password too, since the save has encrypted the file as before.
  EXPECT_EQ(faultsOf(file, "secret"), "");
  EXPECT_FALSE(viewer::shielded([&] { file.open(); })) << "a save keeps the protection";
}

TEST(Documents, olderProtectionsTakePasswordsInTheLettersOfTheirTime) {
  const TestFile file(rewritten(twoNotes(), [](auto& writer) {
    // One byte for each letter, as these protections expect, while unlock below gets the same word
    // in the encoding of the source. The last letter is written as an escape because a plain e
    // would be read as part of the hexadecimal number before it.
    writer.setR4EncryptionParametersInsecure("Gr\xF6\xDF\x65", "owner", true, true, true, true, true, true,
                                             qpdf_r3p_full, true, true);
  }));
  const PDDoc document = file.open([](PDDoc locked) { return viewer::unlock(locked, "Größe"); });
  EXPECT_EQ(contentsOf(annotation(document, 0)), "First");
  PDModel::closeDocument(document);
}

// The library that writes files calls itself for each object that leads to another.
TEST(Saving, longChainsOfObjectsCanBeLinearized) {
  constexpr int kLinks = 30'000;
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /Outlines << /First 4 0 R >> >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] >>");
  // Link 0 is object 4 and names object 5. The last link is object 30,003 and leads to 30,004, the
  // entry that ends the chain.
  for (int link = 0; link < kLinks; ++link)
    text.add("<< /Title (Chapter) /Next " + std::to_string(link + 5) + " 0 R >>");
  text.add("<< /Title (End) >>");
  const TestFile file(text.file(1));
  const PDDoc document = file.open();
  PDSaveParameters parameters;
  parameters.flags = kSaveFull | kSaveLinearized;
  PDModel::saveDocumentWithParameters(document, &parameters);
  PDModel::closeDocument(document);
  // The dictionary that marks a linearized file stands at its very start. If the save had quietly
  // written an ordinary file, it would be missing here.
  EXPECT_NE(file.bytes().substr(0, 200).find("/Linearized"), std::string::npos);
}

}  // namespace
