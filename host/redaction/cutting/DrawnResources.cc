/*
 * Finds the resources that content leads to, through the forms, patterns, glyph programs and soft
 * masks it uses. Each content stream is read into a summary of the names it uses, kept by
 * identity, and one breadth-first walk looks these names up in nested resources and hands what it
 * finds to a visitor. Both the choice of resources to keep and the judgement whether a paint can
 * be cut rest on that walk. A stream that cannot be read counts as using every name in reach.
 */
#include "host/redaction/cutting/DrawnResources.h"

#include <algorithm>
#include <deque>

#include "host/core/Refusal.h"

namespace viewer::content {
namespace {

// A content stream that runs when a resource is used.
struct Program {
  Object stream, resources;
};

std::vector<Program> programsOf(Object resource) {
  std::vector<Program> programs;
  const auto addForm = [&](Object form) {
    if (form.isStream()) programs.push_back({form, entry(form, "/Resources")});
  };
  const auto addGlyphs = [&](const Object& font) {
    for (Object& glyph : valuesOf(entry(font, "/CharProcs")))
      if (glyph.isStream()) programs.push_back({glyph, entry(font, "/Resources")});
  };
  // Tiling patterns are streams too and pass as forms. Images and mesh shadings are streams that
  // hold data, not operators.
  if (!hasName(resource, "/Subtype", "/Image") && entry(resource, "/ShadingType").isNull()) addForm(resource);
  addGlyphs(resource);
  // A shading pattern can carry a graphics state of its own, so both are searched for a soft mask
  // and a font.
  for (const Object& state : {resource, entry(resource, "/ExtGState")}) {
    addForm(entry(entry(state, "/SMask"), "/G"));
    for (const Object& font : itemsOf(entry(state, "/Font"))) addGlyphs(font);
  }
  return programs;
}

std::set<ResourceName> allNamesOf(const Object& resources) {
  std::set<ResourceName> names;
  if (Object kinds = entriesOf(resources); kinds.isDictionary())
    for (auto& [kind, listed] : kinds.getDictAsMap())
      if (listed.isDictionary())
        for (const std::string& name : listed.getKeys()) names.emplace(kind, name);
  return names;
}

// What has no /ShadingType gets 2 and so gives false; 1 or 4 gives true.
bool isMeshOrFunction(const Object& shading) {
  const double type = numberEntry(shading, "/ShadingType", 2);
  return type != 2 && type != 3;
}

}  // namespace

const DrawnResources::Summary& DrawnResources::summaryOf(const Object& stream) {
  if (const auto known = summaries_.find(identityOf(stream)); known != summaries_.end()) return known->second;
  // Starts from the worst case, which stays when reading is refused: names unknown, text or images
  // assumed.
  Summary summary{stream, std::nullopt, true};
  try {
    const Content content(stream, effort_);
    summary.names = content.resourceNames();
    summary.hasTextOrImages = std::ranges::any_of(content.operations(), [](const Operation& one) {
      return one.name == "BI" || one.name == "Tj" || one.name == "TJ" || one.name == "'" || one.name == "\"";
    });
  } catch (const Refusal&) {
  }
  return summaries_.emplace(identityOf(stream), std::move(summary)).first->second;
}

DrawnResources::Names DrawnResources::namesIn(const Object& streams) { return summaryOf(streams).names; }

// May visit a resource repeatedly, once for each use of its name. The flag tells whether it was
// found in the outermost resources.
void DrawnResources::forEach(const Names& names, const Object& resources, const Visit& visit) {
  struct Scope {
    const Names* names;
    Object resources;
    const Scope* outer;
  };
  std::deque<Scope> scopes{{&names, resources, nullptr}};  // forms may lie deeper than the stack is
  // Stops forms that draw themselves. The resources around belong to the key, since the same form
  // can find other things under its names elsewhere.
  std::set<std::pair<Identity, Identity>> entered;
  for (size_t next = 0; next < scopes.size(); ++next) {
    const Scope& scope = scopes[next];
    const Scope* nearest = &scope;
    while (nearest->outer && !Object(nearest->resources).isDictionary()) nearest = nearest->outer;
    for (const ResourceName& name : *scope.names ? **scope.names : allNamesOf(nearest->resources)) {
      // The innermost resources that have the name win: a form whose own dictionary lacks /F1 gets
      // the page's /F1, which then counts as listed.
      for (const Scope* lister = nearest; lister; lister = lister->outer) {
        effort_.spend(1);
        Object resource = entry(entry(lister->resources, name.first), name.second);
        if (resource.isNull()) continue;
        visit(name, resource, !lister->outer);
        if (name.first != "/Properties" && entered.emplace(identityOf(resource), identityOf(nearest->resources)).second)
          for (const Program& program : programsOf(resource))
            scopes.push_back({&summaryOf(program.stream).names, program.resources, nearest});
        break;
      }
    }
  }
}

// Wraps the resource in made-up resources, so that it is itself the first one visited.
void DrawnResources::forEachIn(const Object& resource, const Visit& visit) {
  const ResourceName name("/XObject", "/It");
  forEach(std::set{name}, Object::newDictionary({{name.first, Object::newDictionary({{name.second, resource}})}}),
          visit);
}

Object DrawnResources::only(const std::set<ResourceName>& names, const Object& resources) {
  Object used = Object::newDictionary();
  const auto add = [&](const ResourceName& name, Object resource) {
    if (resource.isNull()) return;
    if (!used.hasKey(name.first)) used.replaceKey(name.first, Object::newDictionary());
    used.getKey(name.first).replaceKey(name.second, resource);
  };
  const auto addColorSpace = [&](const std::string& name) {
    add({"/ColorSpace", name}, entry(entry(resources, "/ColorSpace"), name));
  };
  forEach(names, resources, [&](const ResourceName& name, const Object& resource, bool isListed) {
    if (isListed) add(name, resource);
    // An image or shading may give its color space by name, which no operator in the content
    // mentions.
    if (Object space = entry(resource, "/ColorSpace"); space.isName()) addColorSpace(space.getName());
  });
  // These replace device color spaces without being named by content, so they are kept whenever
  // present.
  for (const char* name : {"/DefaultGray", "/DefaultRGB", "/DefaultCMYK"}) addColorSpace(name);
  used.replaceKey("/ProcSet", entry(resources, "/ProcSet"));
  return used;
}

// The answer is true as soon as one thing reached is an image, a mesh or function shading, or a
// program with text, images or names its own resources lack.
bool DrawnResources::isUncuttable(const Object& paint) {
  const auto [known, isNew] = uncuttable_.try_emplace(identityOf(paint), paint, false);
  bool& answer = known->second.second;
  if (!isNew) return answer;
  forEachIn(paint, [&](const ResourceName&, const Object& resource, bool) {
    answer = answer || hasName(resource, "/Subtype", "/Image") || isMeshOrFunction(resource) ||
             isMeshOrFunction(entry(resource, "/Shading"));
    for (const Program& program : programsOf(resource)) {
      const Summary& summary = summaryOf(program.stream);
      // The program may take resources from the page that uses it, which are not known here.
      const auto isMissing = [&](const ResourceName& name) {
        return entry(entry(program.resources, name.first), name.second).isNull();
      };
      // The order matters: unreadable programs have no names to dereference, but their flag is
      // true and ends the test first.
      answer = answer || summary.hasTextOrImages || std::ranges::any_of(*summary.names, isMissing);
    }
  });
  return answer;
}

}  // namespace viewer::content
