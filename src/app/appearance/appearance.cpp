/*
 * Keeps the name and ID of an appearance the same in its format and highlight, and stores one
 * appearance for each node status.
 */
#include "app/appearance/appearance.h"

#include "wrapper/appearance.h"

namespace app {

void RyAppearance::setName(TextView name) {
  RyAttribute::setName(name);
  format_.setName(name);
  highlight_.setName(name);
}

void RyAppearance::setIDString(TextView id) {
  RyAttribute::setIDString(id);
  format_.setIDString(id);
  highlight_.setIDString(id);
}

std::vector<OwnedPart> RyAppearance::parts(TextView section) {
  // A section named Row gives Row_Highlight and Row_Format, so the two parts never share a
  // section.
  return {{.attribute = &highlight_, .section = Text(section) + u"_Highlight"},
          {.attribute = &format_, .section = Text(section) + u"_Format"}};
}

RyAppearance* RyAppearanceMap::find(const NodeStatus& status) const {
  const auto found = appearances_.find(status);
  return found == appearances_.end() ? nullptr : found->second.get();
}

RyAppearance& RyAppearanceMap::add(NodeStatus status, std::unique_ptr<RyAppearance> appearance) {
  // A second add for the same status destroys the former appearance, so pointers from an earlier
  // find become invalid.
  return *appearances_.insert_or_assign(std::move(status), std::move(appearance)).first->second;
}

void RyAppearanceMap::releaseUnusedCopies() {
  for (const auto& [status, appearance] : appearances_)
    appearance->getRyFormat().engine().releaseUnusedCopies();
}

}  // namespace app
