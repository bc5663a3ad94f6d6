#pragma once

#include "app/filters/filter.h"
#include "control/base/element.h"

namespace gantt::detail {

inline RyFilter& filterOf(const ElementBinding& binding) { return binding.as<RyFilter>(); }

inline PartPositions& subConditionsOf(const ElementBinding& filter) {
  return *filter.control().sharedStates().of<PartPositions>(filter.object());
}

// Lets `edit` change the filter's sub-conditions. The chart follows when all are valid afterwards.
void editFilter(const ElementBinding& filter, const std::function<void(RyFilterValueArr&)>& edit);

// Whether the last date that stands as a value compares hours and minutes too; and for all of them.
bool comparesHourAndMinute(const RyFilterValueArr& values);
void compareHourAndMinute(RyFilterValueArr& values, bool exact);

class SubConditionBinding : public ElementBinding {
 public:
  SubConditionBinding(const ElementBinding& filter, int index)
      : ElementBinding(filter), position_(subConditionsOf(filter).at(index)) {}

  int position() const override { return *position_; }
  const void* identity() const override {
    const bool isThere = ElementBinding::identity() && position() != PartPositions::kRemoved &&
                         position() < filterOf(*this).getEditedValues().getNoOfSubconditions();
    return isThere ? position_.get() : nullptr;
  }
  bool outlastsElement() const override { return false; }
  [[noreturn]] void refuseAsGone() const override { refuse<YcFilterOutOfScopeException>(); }

  const Subcondition& subcondition() const {
    return filterOf(*this).getEditedValues().subconditions.at(position());
  }

 private:
  PartPositions::Position position_;
};

}  // namespace gantt::detail
