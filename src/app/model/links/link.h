#pragma once

#include <array>
#include <memory>

#include "app/engine_names.h"
#include "foundation/core/entry_text.h"
#include "wrapper/nodes.h"

namespace app {

class RyLogicNode;
class RyNode;

// The link that a record of the relation table stands for. Its record owns it.
class RyLink : public GfLink {
 public:
  // Each of these can hide a link.
  enum class Condition { appearance, interaction, count };

  // `secondIndex` is the context of its second record, or kNoContext.
  RyLink(GfProject& project, RyNode& record, int secondIndex);
  ~RyLink() override;

  RyNode* getRecord() const { return &record_; }
  RyLogicNode* getPredecessor() const;
  RyLogicNode* getSuccessor() const;
  void setEnds(RyLogicNode& predecessor, RyLogicNode& successor);

  Text getUpdateBehaviorName() const { return Text(updateBehaviorName_.view()); }
  void setUpdateBehaviorName(TextView name) { updateBehaviorName_ = foundation::EntryText(name); }

  // The link is visible while all conditions are met.
  void setVisibleFlag(Condition condition, const GfChart& chart, bool met);
  bool isConditionMet(Condition condition) const {
    return !unmet_.at(static_cast<std::size_t>(condition));
  }

  // Its counterpart in the scheduler, between those of its ends; a scheduling run asks for it. Null
  // when an end has none.
  GfgsLink* provideGfgsLink(GfgsProject& net, const GfgsNode* from, const GfgsNode* to);
  GfgsLink* getGfgsLink() const { return schedulingLink_.get(); }
  void deleteGfgsLink();

  const LifeToken& lifeToken() const { return lifeToken_; }

 private:
  void entryWritten(int32_t entry) override;

  std::array<bool, static_cast<std::size_t>(Condition::count)> unmet_{};
  RyNode& record_;
  std::unique_ptr<GfgsLink> schedulingLink_;
  foundation::EntryText updateBehaviorName_;
  LifeToken lifeToken_;
};

}  // namespace app
