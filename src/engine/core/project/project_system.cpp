/*
 * Keeps what the projects of one client have in common: the templates for new nodes, links and
 * node layouters, a link layouter for each chart class, and the schemas that give hot regions
 * their actions. The constructor builds the schemas from a table, while templates come into being
 * when first asked for. Callers reach the object through `of`, from whatever system object they
 * have, and requests for other subsystems go on to the owner.
 */
#include "engine/core/project/project_system.h"

#include <algorithm>
#include <string_view>

#include "engine/core/handles.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/nets/net_node_layouter.h"

namespace engine {
namespace {

// The codes of the hot regions of each kind of tree node, a digit for each column: the top margin,
// the upper and the lower half, the bottom margin.
constexpr std::string_view kTreeNodeRegions[][4] = {
    {"011110", "233334", "233334", "000000"}, {"011110", "233334", "233334", "055660"},
    {"011110", "233334", "233334", "055550"}, {"022220", "133330", "133330", "044440"},
    {"022220", "133335", "133336", "044440"}, {"022220", "133335", "133335", "044440"},
    {"011110", "233334", "233334", "655550"}, {"011110", "233334", "233334", "555550"},
};

// Turns four strings into six rows of codes: the two middle ones are used twice, as each half
// covers two rows. The first kind becomes 011110, four times 233334, then 000000, which makes 36
// codes.
YcActivationSchema schemaOf(const std::string_view (&rows)[4]) {
  YcActivationSchema::Codes codes;
  auto code = codes.begin();
  for (const int row : {0, 1, 1, 2, 2, 3}) {
    for (const char digit : rows[row]) *code++ = static_cast<int16_t>(digit - '0');
  }
  return YcActivationSchema(codes);
}

}  // namespace

YcProjectSystem::YcProjectSystem(KlSystem* owner) : owner_(owner) {
  for (const auto& rows : kTreeNodeRegions) schemas_.push_back(schemaOf(rows));
}

// Defined here because the header only declares the classes that the Ref members point to.
YcProjectSystem::~YcProjectSystem() noexcept = default;

YcProjectSystem& YcProjectSystem::of(KlSystem* system) {
  // A null system and one without this subsystem end in the same refusal.
  KlSystem* const found = system ? system->getSubsystemObj(classId) : nullptr;
  if (!found) refuse(Result::wrongClass);
  return static_cast<YcProjectSystem&>(*found);
}

KlSystem* YcProjectSystem::getSubsystemObj(ClassId id) {
  // Answers for its own class alone, so this object can stand in wherever a system is expected.
  return id == classId ? this : owner_->getSubsystemObj(id);
}

YcProjectNode& YcProjectSystem::getDefaultNode() {
  if (!defaultNode_) defaultNode_ = make<YcProjectNode>(owner_);
  return *defaultNode_;
}

YcProjectLink& YcProjectSystem::getDefaultLink() {
  if (!defaultLink_) defaultLink_ = make<YcProjectLink>(owner_);
  return *defaultLink_;
}

YcNetNodeLayouter& YcProjectSystem::getDefaultNodeLayouter() {
  if (!defaultNodeLayouter_) defaultNodeLayouter_ = make<YcNetNodeLayouter>(owner_);
  return *defaultNodeLayouter_;
}

YcLinkLayouter* YcProjectSystem::getLinkLayouter(ClassId chartClass) const {
  const auto found = std::ranges::find(layouters_, chartClass, &SharedLayouter::chartClass);
  return found == layouters_.end() ? nullptr : found->layouter.get();
}

void YcProjectSystem::setLinkLayouter(ClassId chartClass, YcLinkLayouter* layouter) {
  // Takes its reference before the old entry goes, so that registering the same layouter again
  // cannot let go of it in between.
  SharedLayouter shared{chartClass, layouter};
  std::erase_if(layouters_,
                [&](const SharedLayouter& old) { return old.chartClass == chartClass; });
  layouters_.push_back(std::move(shared));
}

YcActivationSchema& YcProjectSystem::getActivationSchema(int number) {
  // Numbers start at 1, the vector at 0: schema 8 is schemas_[7].
  if (number < 1 || number > std::ssize(schemas_)) refuse(Result::badNodeKind);
  return schemas_[number - 1];
}

void YcProjectSystem::setHotRegionAction(int schema, int region, int32_t action) {
  getActivationSchema(schema).setEntry(region, static_cast<int16_t>(action));
}

int32_t YcProjectSystem::getHotRegionAction(int schema, int region) {
  return getActivationSchema(schema).getEntry(region);
}

}  // namespace engine
