// Build tool: turns the readable files of this folder into the resources of the plug-in.
//
//   marqel-resources OUTPUT_FOLDER FILE...
//
// A folder stands for the files in it. What becomes of a file is told by its name:
//   A_Note_Sm_N.png                     the picture of that name; A_Note_Sm_N.png.svg is what it was made from
//   C_Note_Lg_N.bundle/1-normal.png ... one icon out of the pictures in the folder, in order
//   10007-anything.layout               the dialog layout 10007
//   anything.strings                    texts; see README.md
// It writes ResourceData.cc, and for each anything.strings a header strings/anything.h with the numbers of its texts.
#include <iconv.h>

#include <charconv>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

#include "host/api/ModuleResources.h"

namespace fs = std::filesystem;

namespace {

struct Resource {
  uint32_t id;
  std::string kind;
  std::string bytes;
};

struct String {
  std::string key;
  int number;  // -1: found by its key only
  std::string text;
};

constexpr uint32_t kKeyedDictionary = 10000;     // texts of dialogs, whose keys are paths
constexpr uint32_t kNumberedDictionary = 10001;  // all others

std::string contentsOf(const fs::path& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream) throw std::runtime_error(file.string() + ": cannot be read");
  return {std::istreambuf_iterator<char>(stream), {}};
}

// The number that a file's name begins with.
uint32_t numberOf(const fs::path& file) {
  const std::string name = file.filename();
  uint32_t number = 0;
  if (std::from_chars(name.data(), name.data() + name.size(), number).ec != std::errc())
    throw std::runtime_error(file.string() + ": the name has to begin with the number of the layout");
  return number;
}

// --- Strings ---

std::string unescaped(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text.substr(i, 2) == "\\n") {
      result += '\n';
      ++i;
    } else {
      result += text[i];
    }
  }
  return result;
}

// KEY NUMBER "text": the text stands between the first and the last quotation mark.
String parseString(const std::string& line) {
  std::istringstream words(line);
  String string;
  std::string number;
  words >> string.key >> number;
  const std::size_t first = line.find('"'), last = line.rfind('"');
  const bool numbered = !number.empty() && number.find_first_not_of("0123456789") == std::string::npos;
  if (first == last || (!numbered && number != "-")) throw std::runtime_error("expected KEY NUMBER \"text\"");
  string.number = numbered ? std::stoi(number) : -1;
  string.text = unescaped(std::string_view(line).substr(first + 1, last - first - 1));
  return string;
}

class StringTable {
 public:
  void read(const fs::path& file) {
    std::vector<String>& strings = files_[file.stem()];
    std::istringstream lines(contentsOf(file));
    int lineNumber = 0;
    for (std::string line; std::getline(lines, line);) {
      ++lineNumber;
      if (line.find_first_not_of(" \t") == std::string::npos || line[0] == '#') continue;
      try {
        strings.push_back(checked(parseString(line)));
      } catch (const std::exception& error) {
        throw std::runtime_error(file.string() + ":" + std::to_string(lineNumber) + ": " + error.what());
      }
    }
  }

  // The strings, by the name of their file.
  const std::map<std::string, std::vector<String>>& files() const { return files_; }
  const std::map<int, std::string>& keysByNumber() const { return keysByNumber_; }

 private:
  String checked(String string) {
    if (!keys_.insert(string.key).second) throw std::runtime_error(string.key + " stands here twice");
    if (string.number >= 0) {
      const auto [taken, isNew] = keysByNumber_.emplace(string.number, string.key);
      if (!isNew) throw std::runtime_error("number " + std::to_string(string.number) + " belongs to " + taken->second);
    }
    return string;
  }

  std::map<std::string, std::vector<String>> files_;
  std::set<std::string> keys_;
  std::map<int, std::string> keysByNumber_;
};

std::string toUTF16(std::string text) {
  static const iconv_t converter = iconv_open("UTF-16BE", "UTF-8");
  std::string result(text.size() * 2, '\0');
  char *source = text.data(), *target = result.data();
  std::size_t left = text.size(), room = result.size();
  if (iconv(converter, &source, &left, &target, &room) == std::size_t(-1))
    throw std::runtime_error("no UTF-8: " + text);
  result.resize(result.size() - room);
  return result;
}

// Numbers with the highest byte first.
void put16(std::string& out, std::size_t value) { out.append({char(value >> 8), char(value)}); }
void put32(std::string& out, std::size_t value) {
  put16(out, value >> 16);
  put16(out, value);
}

std::string dictionary(const StringTable& table, bool withPathKeys) {
  std::string keys, texts, keyOffsets, keyLengths, textOffsets, textLengths;
  std::size_t count = 0;
  for (const auto& [file, strings] : table.files()) {
    for (const String& string : strings) {
      if ((string.key[0] == '/') != withPathKeys) continue;
      const std::string text = toUTF16(string.text);
      if (text.size() > 0xFFFF) throw std::runtime_error(string.key + ": the text is too long");
      ++count;
      put32(keyOffsets, keys.size());
      put16(keyLengths, string.key.size());
      put32(textOffsets, texts.size());
      put16(textLengths, text.size());
      keys += string.key;
      texts += text;
    }
  }
  constexpr std::string_view kLocale = "en_US";
  std::string out = "ZString Binary Format";
  out.append({2, 1, 0, 1});
  put32(out, kLocale.size());
  out.append(kLocale).push_back('\0');
  put32(out, 0);
  put32(out, count);
  put32(out, count);
  put32(out, 0);
  put32(out, keys.size());
  put32(out, texts.size());
  return out + keyOffsets + keyLengths + textOffsets + textLengths + keys + texts;
}

// --- All kinds ---

class Resources {
 public:
  void add(const fs::path& file) {
    const std::string extension = file.extension();
    const fs::path folder = file.parent_path().filename();
    if (fs::is_directory(file)) {
      for (const fs::path& inside : std::set<fs::path>(fs::directory_iterator(file), {})) add(inside);
    } else if (extension == ".strings") {
      strings_.read(file);
    } else if (extension == ".layout") {
      resources_.push_back({numberOf(file), "Plyt", contentsOf(file)});
    } else if (folder.extension() == ".bundle") {
      bytesOfIcon(resourceIdOfName(folder.string()), extension == ".svg" ? "SVGI" : "BNDL") += contentsOf(file);
    } else if (extension == ".png") {
      resources_.push_back({resourceIdOfName(file.filename().string()), "PNGI", contentsOf(file)});
    } else if (extension == ".svg") {
      resources_.push_back({resourceIdOfName(file.stem().string()), "SVGI", contentsOf(file)});
    } else {
      throw std::runtime_error(file.string() + ": no kind of resource has this name");
    }
  }

  const StringTable& strings() const { return strings_; }

  // Answers all resources. The string dictionaries come first: whoever asks for number 10000 of any kind gets them.
  std::vector<Resource> all() const {
    std::vector<Resource> all{{kKeyedDictionary, "ZDCT", dictionary(strings_, true)},
                              {kNumberedDictionary, "ZDCT", dictionary(strings_, false)}};
    all.insert(all.end(), resources_.begin(), resources_.end());
    std::set<std::pair<std::string, uint32_t>> seen;
    for (const Resource& resource : all)
      if (!seen.emplace(resource.kind, resource.id).second)
        throw std::runtime_error("two resources of kind " + resource.kind + " have the id " +
                                 std::to_string(resource.id));
    return all;
  }

 private:
  // The parts of one icon follow one another.
  std::string& bytesOfIcon(uint32_t id, const char* kind) {
    for (std::size_t i = resources_.size(); i-- > 0 && resources_[i].id == id;)
      if (resources_[i].kind == kind) return resources_[i].bytes;
    return resources_.emplace_back(Resource{id, kind, ""}).bytes;
  }

  StringTable strings_;
  std::vector<Resource> resources_;
};

// --- Output ---

std::string literal(std::string_view bytes) {
  constexpr std::size_t kBytesALine = 100;
  std::string out;
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    if (i % kBytesALine == 0) out += "\n    \"";
    const auto byte = static_cast<unsigned char>(bytes[i]);
    if (byte >= ' ' && byte < 0x7F && byte != '"' && byte != '\\' && byte != '?') {
      out += char(byte);
    } else {
      out.append({'\\', char('0' + (byte >> 6)), char('0' + (byte >> 3 & 7)), char('0' + (byte & 7))});
    }
    if (i % kBytesALine == kBytesALine - 1 || i + 1 == bytes.size()) out += '"';
  }
  return out.empty() ? "\"\"" : out;
}

std::string tableSource(const std::vector<Resource>& resources, const StringTable& strings) {
  std::ostringstream data, table, keys;
  std::map<std::string_view, std::string> objects;  // icons of several names have the same drawing
  for (std::size_t i = 0; i < resources.size(); ++i) {
    const Resource& resource = resources[i];
    std::string& object = objects[resource.bytes];
    if (object.empty()) {
      char name[32];
      std::snprintf(name, sizeof name, "_RefValue%08zx", i);
      object = name;
      data << "[[gnu::visibility(\"default\")]] extern const char " << object << "[];\nconst char " << object
           << "[] =" << literal(resource.bytes) << ";\n";
    }
    table << "    {" << resource.id << "u, \"" << resource.kind << "\", " << resource.bytes.size() << ", \"" << object
          << "\"},\n";
  }
  for (const auto& [number, key] : strings.keysByNumber())
    keys << "    case " << number << ": return \"" << key << "\";\n";
  return "// Made by marqel-resources.\n#include \"resources/ResourceTable.h\"\n\nextern \"C\" {\n" + data.str() +
         "}\n\nnamespace {\nconstexpr HSResourceRec kTable[] = {\n" + table.str() +
         "};\n}  // namespace\n\nstd::span<const HSResourceRec> resourceTable() { return kTable; }\n\n"
         "const char* stringKey(StrIDS number) {\n  switch (int(number)) {\n" +
         keys.str() + "    default: return nullptr;\n  }\n}\n";
}

std::string numbersSource(const std::vector<String>& strings) {
  std::string out = "// Made by marqel-resources.\n#pragma once\n\n#include \"resources/StrIDS.h\"\n\n";
  for (const String& string : strings)
    if (string.number >= 0)
      out += "inline constexpr StrIDS " + string.key + "{" + std::to_string(string.number) + "};\n";
  return out;
}

// A file that stays as it is keeps its time, so that nothing is compiled anew for it.
void write(const fs::path& file, const std::string& contents) {
  if (fs::exists(file) && contentsOf(file) == contents) return;
  std::ofstream stream(file, std::ios::binary);
  if (!(stream << contents).flush()) throw std::runtime_error(file.string() + ": cannot be written");
}

}  // namespace

int main(int argc, char** argv) try {
  if (argc < 2) throw std::runtime_error("usage: marqel-resources OUTPUT_FOLDER FILE...");
  const fs::path folder = argv[1];
  Resources resources;
  for (int i = 2; i < argc; ++i) resources.add(argv[i]);
  fs::create_directories(folder / "strings");
  write(folder / "ResourceData.cc", tableSource(resources.all(), resources.strings()));
  for (const auto& [file, strings] : resources.strings().files())
    write(folder / "strings" / (file + ".h"), numbersSource(strings));
  return 0;
} catch (const std::exception& error) {
  std::cerr << "marqel-resources: " << error.what() << '\n';
  return 1;
}
