#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/selector.h"

namespace engine {

class YcUserCltn;

// What a selector is told: where to look and what to take. The values are handles, which are
// looked up anew in each run.
struct SelectionRule {
  SelectorSource source = SelectorSource::none;
  int32_t sourceValue = 0;
  Criterion criterion = Criterion::none;
  int32_t criterionValue = 0;
  int32_t chart = 0;  // for the criteria that ask what a chart shows of a structure
};

// Names a set of objects by a rule. Commands that work on many objects take one wherever they take
// a collection. Its kind decides which sources and criteria it knows.
class YcSelector : public KlObject, public KlRObj {
  KL_CLASS(346, 346)

 public:
  // Null for an unknown kind.
  static Ref<YcSelector> create(KlSystem* system, SelectorKind kind);
  ~YcSelector() noexcept override;

  ClassId getApiType() const override { return YcSelector::classId; }
  const KlRObj* getRefObj() const override { return this; }
  SelectorKind getKind() const { return kind_; }
  const SelectionRule& getRule() const { return rule_; }

  // Takes the id as a source or as a criterion. False when its kind knows it as neither.
  bool set(int32_t id, int32_t value);

  // The objects that meet the rule now, in its order; they are not held. Result::badSelectorSource
  // and Result::badCriterion for a rule that makes no sense, or that leads back to this selector.
  std::vector<KlObject*> collectObjects();
  // It selects a subtree from the top down, which is best taken apart from the bottom.
  bool isRemovedBackwards() const;

 protected:
  YcSelector(KlSystem* system, SelectorKind kind);

 private:
  SelectionRule rule_;
  Ref<YcUserCltn> sourceCollection_;
  SelectorKind kind_;
  bool running_ = false;
};

// The classes differ in nothing but their kind and id.
template <ClassId id, SelectorKind ownKind>
class SelectorOfKind final : public YcSelector {
  KL_CLASS(id, id, YcSelector::classId)

 public:
  explicit SelectorOfKind(KlSystem* system) : YcSelector(system, ownKind) {}
};

using YcObjectSelector = SelectorOfKind<251, SelectorKind::object>;
using YcNetworkSelector = SelectorOfKind<252, SelectorKind::network>;
using YcUsedAttrSelector = SelectorOfKind<253, SelectorKind::usedAttributes>;
using YcTreeSelector = SelectorOfKind<254, SelectorKind::tree>;
using YcChartSelector = SelectorOfKind<255, SelectorKind::chart>;
using YcProjectSelector = SelectorOfKind<359, SelectorKind::project>;

}  // namespace engine
