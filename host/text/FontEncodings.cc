/*
 * Leads from codes to glyph names, from names to characters, and from the name of a CMap to its
 * file and registry. Both tables are built on first use and then kept; the one of characters is
 * made from the one of names. A lookup that fails answers an empty string for files and registries
 * rather than throwing.
 */
#include "host/text/FontEncodings.h"

#include <filesystem>
#include <map>
#include <sstream>
#include <vector>

#include "host/api/HavrView.h"
#include "host/core/Encodings.h"
#include "host/core/files/Files.h"
#include "host/pdf/objects/FontPrograms.h"

namespace viewer {
namespace {

// A number is the code of the name behind it.
constexpr const char kPDFDocNames[] =
    "24 breve caron circumflex dotaccent hungarumlaut ogonek ring tilde "
    "32 space exclam quotedbl numbersign dollar percent ampersand quotesingle parenleft parenright asterisk plus "
    "comma hyphen period slash zero one two three four five six seven eight nine colon semicolon less equal greater "
    "question at A B C D E F G H I J K L M N O P Q R S T U V W X Y Z bracketleft backslash bracketright asciicircum "
    "underscore grave a b c d e f g h i j k l m n o p q r s t u v w x y z braceleft bar braceright asciitilde "
    "128 bullet dagger daggerdbl ellipsis emdash endash florin fraction guilsinglleft guilsinglright minus "
    "perthousand quotedblbase quotedblleft quotedblright quoteleft quoteright quotesinglbase trademark fi fl Lslash "
    "OE Scaron Ydieresis Zcaron dotlessi lslash oe scaron zcaron "
    "160 Euro exclamdown cent sterling currency yen brokenbar section dieresis copyright ordfeminine guillemotleft "
    "logicalnot 174 registered macron degree plusminus twosuperior threesuperior acute mu paragraph periodcentered "
    "cedilla onesuperior ordmasculine guillemotright onequarter onehalf threequarters questiondown Agrave Aacute "
    "Acircumflex Atilde Adieresis Aring AE Ccedilla Egrave Eacute Ecircumflex Edieresis Igrave Iacute Icircumflex "
    "Idieresis Eth Ntilde Ograve Oacute Ocircumflex Otilde Odieresis multiply Oslash Ugrave Uacute Ucircumflex "
    "Udieresis Yacute Thorn germandbls agrave aacute acircumflex atilde adieresis aring ae ccedilla egrave eacute "
    "ecircumflex edieresis igrave iacute icircumflex idieresis eth ntilde ograve oacute ocircumflex otilde odieresis "
    "divide oslash ugrave uacute ucircumflex udieresis yacute thorn ydieresis";

std::string installedFile(const std::string& name) {
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  // A result other than zero means failure, and then there is no path to release.
  if (HavrView::specialFile(kApplicationFolders, kRootFolder, name.c_str(), false, &fileSystem, &path)) return "";
  const std::string file = platformPath(fileSystem, path);
  // Only after platformPath has read the path.
  releasePath(fileSystem, path);
  return file;
}

}  // namespace

const std::array<const char*, 256>& pdfDocGlyphNames() {
  static const auto names = [] {
    // Static, because the array keeps pointers into these strings.
    static std::vector<std::string> words;
    std::istringstream text(kPDFDocNames);
    for (std::string word; text >> word;) words.push_back(word);
    std::array<const char*, 256> made{};
    size_t code = 0;
    // Pointers are taken only now that the list is complete; while it grows, its strings may move.
    for (const std::string& word : words) {
      // A number sets the code and each name moves it on by one: "24 breve caron" puts breve at 24
      // and caron at 25. Codes that the list jumps over, such as 173, stay null.
      if (word[0] >= '0' && word[0] <= '9')
        code = size_t(std::stoi(word));
      else
        made[code++] = word.c_str();
    }
    return made;
  }();
  return names;
}

char32_t characterOfName(const std::string& glyphName) {
  static const auto characters = [] {
    std::map<std::string_view, char32_t> map;
    for (size_t code = 0; code < 256; ++code)
      if (const char* const name = pdfDocGlyphNames()[code]) {
        const char byte = char(code);
        // The byte itself is decoded, so the name at 160, Euro, gets U+20AC. The keys are views of
        // the static words and stay valid.
        map[name] = decoded({&byte, 1}, kPDFDocEncoding).front();
      }
    return map;
  }();
  const auto found = characters.find(glyphName);
  // The table goes first; other names are left to characterOfGlyph.
  return found == characters.end() ? characterOfGlyph(glyphName) : found->second;
}

std::string fileOfCharacterMap(std::string_view name) {
  namespace fs = std::filesystem;
  // The name has to be that of a single file, as it is joined to folders below; a slash would lead
  // elsewhere.
  if (name.empty() || name.find('/') != name.npos) return "";
  // With an error code, a folder that is absent simply yields no entries instead of an exception.
  std::error_code ignored;
  // The application's own map wins over one of the system. If installedFile fails, its empty path
  // is no regular file and the search goes on.
  if (const std::string own = installedFile("Resource/CMap/" + std::string(name)); fs::is_regular_file(own, ignored))
    return own;
  // One folder a collection.
  for (const fs::directory_entry& collection : fs::directory_iterator("/usr/share/poppler/cMap", ignored))
    if (fs::is_regular_file(collection.path() / name, ignored)) return collection.path() / name;
  return "";
}

std::string registryOfCharacterMap(std::string_view name) {
  constexpr std::string_view kKey = "/Registry (";
  const std::string file = fileOfCharacterMap(name);
  const std::string map = file.empty() ? "" : readWholeFile(file);
  const size_t key = map.find(kKey);
  if (key == map.npos) return "";
  // Takes what stands between the parentheses. With the key at 100, which is 11 long, and the
  // closing one at 114, that is 114 - 100 - 11 = 3 characters from 111 on.
  return map.substr(key + kKey.size(), map.find(')', key) - key - kKey.size());
}

}  // namespace viewer
