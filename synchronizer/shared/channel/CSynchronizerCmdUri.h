// The text of a command, reply or notification, "Name?key=value&key=value", as the program reads and writes it.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

class CSynchronizerCmdUri {
 public:
  using Parameters = std::map<std::string, std::string, std::less<>>;

  CSynchronizerCmdUri() = default;
  explicit CSynchronizerCmdUri(std::string_view text) { parse(text); }
  CSynchronizerCmdUri(std::string name, Parameters parameters)
      : name_(std::move(name)), parameters_(std::move(parameters)) {}

  const std::string& getCmdName() const { return name_; }
  const Parameters& getParameters() const { return parameters_; }
  bool isParameterSet(std::string_view key) const { return parameters_.contains(key); }
  const std::string& getParameterValue(std::string_view key) const;  // empty when it is not set
  void setParameterValue(const std::string& key, std::string value) { parameters_[key] = std::move(value); }

  std::string getUri() const;
  void parse(std::string_view text);  // adds to the parameters; throws PRException for a bad escape

 private:
  void parseParameter(std::string_view parameter);

  std::string name_;
  Parameters parameters_;
};
