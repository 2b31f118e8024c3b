// Decides which comments pass. Rules are values that can be put together; who has one hands it to CPDAnnotFilter.
//
//   using Rule = CPDAnnotFilterMegaRule;
//   CPDAnnotFilterRule rule = CPDAnnotFilterRuleAnd({Rule(Rule::kAuthor, Rule::kLike, "j%"),
//                                                    Rule(Rule::kTypeClass, Rule::kEqual, Markup_K)});
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "plugin/core/values/CAgg.h"

class CPDAnnot;

// What a kind of rule looks like from outside. Whoever needs another kind derives one.
class CPDAnnotFilterRuleImpl {
 public:
  virtual ~CPDAnnotFilterRuleImpl() = default;
  virtual bool should(const CPDAnnot* annot) const = 0;  // true: it passes
};

class CPDAnnotFilterRule {
 public:
  CPDAnnotFilterRule() = default;  // the empty rule: everything passes
  template <std::derived_from<CPDAnnotFilterRuleImpl> Impl>
  CPDAnnotFilterRule(Impl impl) : impl_(std::make_shared<const Impl>(std::move(impl))) {}

  bool should(const CPDAnnot* annot) const { return !impl_ || impl_->should(annot); }

 private:
  std::shared_ptr<const CPDAnnotFilterRuleImpl> impl_;
};

// Passes what one of the rules lets pass; without rules, nothing.
class CPDAnnotFilterRuleOr : public CPDAnnotFilterRuleImpl {
 public:
  explicit CPDAnnotFilterRuleOr(std::vector<CPDAnnotFilterRule> rules) : rules_(std::move(rules)) {}
  bool should(const CPDAnnot* annot) const override;

 private:
  std::vector<CPDAnnotFilterRule> rules_;
};

// Passes what all the rules let pass. They are asked in their order, and only while it matters.
class CPDAnnotFilterRuleAnd : public CPDAnnotFilterRuleImpl {
 public:
  explicit CPDAnnotFilterRuleAnd(std::vector<CPDAnnotFilterRule> rules) : rules_(std::move(rules)) {}
  bool should(const CPDAnnot* annot) const override;

 private:
  std::vector<CPDAnnotFilterRule> rules_;
};

class CPDAnnotFilterRuleNot : public CPDAnnotFilterRuleImpl {
 public:
  explicit CPDAnnotFilterRuleNot(CPDAnnotFilterRule rule) : rule_(std::move(rule)) {}
  bool should(const CPDAnnot* annot) const override { return !rule_.should(annot); }

 private:
  CPDAnnotFilterRule rule_;
};

// Compares something about a comment with an operand, or with several: then one of them has to fit. The comment is
// read once for all of them.
class CPDAnnotFilterMegaRule : public CPDAnnotFilterRuleImpl {
 public:
  // What is compared, and with what. A missing date counts as the present time.
  enum FilterConsideration : int32_t {
    kModDateWithinWeek = 0,       // a time; "like" allows a week
    kCreationDateWithinWeek = 1,  // the same
    kModDate = 2,
    kCreationDate = 3,
    kAuthor = 4,       // a text; for "like" a pattern: % any characters, _ one, \ takes the next one as it stands
    kSubtype = 5,      // an atom; "like" takes shapes, markups and icons for one kind each
    kStrokeColor = 6,  // a colour; "like" allows a shade
    kTypeClass = 7,    // an atom; see CPDAnnotFactory::annotInClass
    kState = 8,        // {stateModel, state}: what the present user has set
  };
  enum FilterComparator : int32_t {  // the comment's value stands on the left
    kLess = 0,
    kGreater = 1,
    kEqual = 2,
    kNotEqual = 3,
    kLessOrEqual = 4,
    kGreaterOrEqual = 5,
    kLike = 6,
    kNotLike = 7,
  };

  CPDAnnotFilterMegaRule(FilterConsideration consideration, FilterComparator comparator, CAgg operand)
      : CPDAnnotFilterMegaRule(consideration, comparator, std::vector{std::move(operand)}) {}
  CPDAnnotFilterMegaRule(FilterConsideration consideration, FilterComparator comparator, std::vector<CAgg> operands)
      : operands_(std::move(operands)), consideration_(consideration), comparator_(comparator) {}

  bool should(const CPDAnnot* annot) const override;

 private:
  bool compare(int64_t difference, int64_t tolerance) const;
  bool compare(bool fits) const;

  std::vector<CAgg> operands_;
  FilterConsideration consideration_;
  FilterComparator comparator_;
};
