// Small settings that need no cabinet: a few values in one line of text, kept in the host's preferences.
//
//   Ini_Printf("Marqel", "Window", true, 640, 1.5);           // stores "Y 640 1.5"
//   if (Ini_Scanf("Marqel", "Window", isOpen, width, zoom)) ...
//
// Nothing in Marqel calls these: each of its settings is a preference of its own.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// One line under construction. A text takes the rest of the line, so that it comes last.
class IniWriter {
 public:
  void put(bool value) { putWord(value ? "Y" : "N"); }
  void put(int32_t value) { putWord(std::to_string(value)); }
  void put(double value);
  void put(std::string_view text) { putWord(text); }
  void put(const char* text) { putWord(text); }
  const std::string& line() const { return line_; }

 private:
  void putWord(std::string_view word);
  std::string line_;
};

// Takes the values off a line again. Blanks and commas divide them; a missing or broken number reads as 0.
class IniReader {
 public:
  explicit IniReader(std::string_view line) : rest_(line) {}
  void take(bool& value);
  void take(int32_t& value);
  void take(double& value);
  void take(std::string& text);

 private:
  std::string_view takeWord();
  std::string_view rest_;
};

// An empty line means that nothing is stored.
std::string Ini_ReadLine(const std::string& section, const std::string& key);
void Ini_SaveLine(const std::string& section, const std::string& key, std::string_view line);

template <class... Values>
void Ini_Printf(const std::string& section, const std::string& key, const Values&... values) {
  IniWriter writer;
  (writer.put(values), ...);
  Ini_SaveLine(section, key, writer.line());
}

// False, and the values stay, when nothing is stored.
template <class... Values>
bool Ini_Scanf(const std::string& section, const std::string& key, Values&... values) {
  const std::string line = Ini_ReadLine(section, key);
  IniReader reader(line);
  if (!line.empty()) (reader.take(values), ...);
  return !line.empty();
}

inline int32_t Ini_ReadInt(const std::string& section, const std::string& key, int32_t value) {
  Ini_Scanf(section, key, value);
  return value;
}
inline void Ini_SaveString(const std::string& section, const std::string& key, std::string_view text) {
  Ini_Printf(section, key, text);
}
inline std::string Ini_ReadString(const std::string& section, const std::string& key, std::string text) {
  Ini_Scanf(section, key, text);
  return text;
}

// A list of URLs under "key0", "key1" and so on.
void Ini_SaveURL(const std::string& key, const std::vector<std::string>& urls);
std::vector<std::string> Ini_RestoreURL(const std::string& key, int32_t count);
