/*
 * Carries the private data of a 3D comment as text. The driver writes the data to a stream in
 * memory and the bytes become Base64; on the way back the text is decoded and the driver reads it.
 * Both ways use a temporary document that lasts only for the call.
 */
#include "plugin/feeds/comments/ExDataText.h"

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/model/AnnotDrivers.h"
#include "plugin/xml/CFilter.h"

namespace {

struct TemporaryObjects {
  TemporaryObjects() = default;
  TemporaryObjects(const TemporaryObjects&) = delete;
  ~TemporaryObjects() {
    guarded([this] { Mox::closeObjectDocument(document); });
  }
  const MoxDoc document = Mox::newObjectDocument();
};

int32_t append(const void* data, int32_t count, void* bytes) {
  static_cast<std::string*>(bytes)->append(static_cast<const char*>(data), std::size_t(count));
  return count;
}

}  // namespace

CEStr TextOfExData(const CAgg& data) {
  if (data.getType() == CAgg::kVoid || !gCPDAnnotDrivers.convertExDataToStream) return "";
  CAgg entries = data;
  if (!entries.toHSAtomMap().contains(Subtype_K)) return "";
  const TemporaryObjects objects;
  std::string bytes;
  {
    // The inner block ends the stream before `bytes` is encoded, so nothing is still to be written
    // by then.
    const HostStream stream(HavrSupport::openProcedureWriteStream(&append, nullptr, &bytes));
    gCPDAnnotDrivers.convertExDataToStream(entries[Subtype_K].toHSAtom(), stream.get(),
                                           data.toMoxObj(objects.document));
  }
  return EncodeString(CEStr(bytes, EStrEncoding::pdfDoc), FilterEncoding::kBase64);
}

CAgg ExDataOfText(const CEStr& text) {
  if (text.isEmpty() || !gCPDAnnotDrivers.convertStreamToExData) return {};
  const TemporaryObjects objects;
  const HostStream bytes(DecodeHSStmRd(StreamFromString(text), FilterEncoding::kBase64, true));
  // The text does not say which subtype wrote it, so the driver is given Markup3D_K.
  const MoxObj data = gCPDAnnotDrivers.convertStreamToExData(Markup3D_K, objects.document, bytes.get());
  return data ? CAgg(CMoxObjShadow(data)) : CAgg();  // the shadow copies it out of the document that now closes
}
