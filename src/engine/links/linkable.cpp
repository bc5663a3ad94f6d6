/*
 * Maintains the links between chain members and walks them backwards to find the unique sections.
 * Lead::set alone changes a target, and keeps the target's predecessor list in step with it. That
 * list is threaded through the leads themselves, in order of arrival, and both searches follow it.
 */
#include "engine/links/linkable.h"

#include <unordered_set>

#include "engine/links/unique_section.h"
#include "foundation/core/fields.h"

namespace engine {

std::vector<YcUnqLinkSect*> YcLinkableObj::collectUniqueSections() {
  std::vector<YcUnqLinkSect*> found;
  std::vector<YcLinkableObj*> reached{this};
  // Chains only merge, so none but the head of a link onto its own port is reached twice.
  std::unordered_set<const YcUnqLinkSect*> known;
  // By index, since the vector grows during the loop; going breadth first puts the nearest heads
  // first.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    YcLinkSection* const section = asSection(reached[i]);
    YcUnqLinkSect* const head = section ? section->asUnique() : nullptr;
    if (head && known.insert(head).second) found.push_back(head);
    const Predecessors& before = reached[i]->predecessors_;
    reached.insert(reached.end(), before.begin(), before.end());
  }
  return found;
}

YcUnqLinkSect* YcLinkableObj::findInChain() {
  YcLinkableObj* object = this;
  while (!object->predecessors_.empty()) {
    YcLinkSection* const straight = object->getMidPrecObj();
    object = straight ? straight : object->predecessors_.front();
  }
  YcLinkSection* const section = asSection(object);
  return section ? section->asUnique() : nullptr;
}

void YcLinkableObj::fields(Fields& fields) {
  YcGraphObject::fields(fields);
  fields.since(27, 6, 2000).i32(linkValue);
}

void Lead::set(Ref<YcLinkableObj> target) {
  if (target == target_) return;
  if (target_) {
    // Leaving comes before the call, so the old target no longer counts this section; target_
    // still holds it until the end.
    leave(target_->predecessors_);
    target_->predecessorLeft(section_);
  }
  if (target) join(target->predecessors_);
  target_ = std::move(target);
}

void Lead::join(Predecessors& others) {
  // In an empty list the former last is null, and this lead becomes the first as well.
  previous_ = std::exchange(others.last_, this);
  next_ = nullptr;
  (previous_ ? previous_->next_ : others.first_) = this;
}

void Lead::leave(Predecessors& others) {
  (previous_ ? previous_->next_ : others.first_) = next_;
  (next_ ? next_->previous_ : others.last_) = previous_;
}

void Lead::fields(Fields& fields) {
  // Loads into a copy, so that set does the joining; when saving, the target is unchanged and set
  // returns at once.
  Ref<YcLinkableObj> target = target_;
  fields.ref(target);
  YcLinkSection* const section = asSection(target.get());
  if (section && section->asUnique()) fields.archive().corrupted();
  set(std::move(target));
}

void YcJoin::fields(Fields& fields) {
  if (!fields.loading()) notImplemented("YcJoin::storeOn");
  PointWd point;
  fields.i32(point.x).i32(point.y);
}

}  // namespace engine
