// Finds out which of the resources that a page or form lists it really draws with, also through forms, patterns and
// fonts.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <unordered_map>

#include "host/content/Content.h"

namespace viewer::content {

class DrawnResources {
 public:
  explicit DrawnResources(Effort& effort) : effort_(effort) {}

  // Nothing means that the content cannot be read, and may use all that is listed.
  using Names = std::optional<std::set<ResourceName>>;
  Names namesIn(const Object& streams);

  // The visitor also gets the resources further in. What a form does not list itself it takes from those round it.
  // `isListed` tells that the resource was found in the given dictionary.
  using Visit = std::function<void(const ResourceName& name, const Object& resource, bool isListed)>;
  void forEach(const Names& names, const Object& resources, const Visit& visit);
  // Does the same for what one form or pattern draws with.
  void forEachIn(const Object& resource, const Visit& visit);

  // Answers a dictionary of its own with only those resources.
  Object only(const std::set<ResourceName>& names, const Object& resources);

  // True when a pattern or shading holds what could be read but cannot be cut: text, images, a mesh, a function.
  bool isUncuttable(const Object& paint);

 private:
  struct Summary {
    Object stream;
    Names names;
    bool hasTextOrImages;
  };
  const Summary& summaryOf(const Object& stream);

  Effort& effort_;
  std::unordered_map<Identity, Summary> summaries_;
  std::unordered_map<Identity, std::pair<Object, bool>> uncuttable_;
};

}  // namespace viewer::content
