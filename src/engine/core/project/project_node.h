#pragma once

#include "engine/core/project/project_item.h"
#include "foundation/collections/one_or_many.h"
#include "vocabulary/marking.h"
#include "vocabulary/node.h"

namespace engine {

class YcStructNode;

// An activity of a project. It is not drawn itself: each chart that shows it has a chart node for
// it, which the project node holds and keeps up to date.
class YcProjectNode : public ProjectItem {
  KL_CLASS(344, 344)

 public:
  // Result::badNodeKind for a kind that is neither a standard one nor `legend`.
  explicit YcProjectNode(KlSystem* system, NodeKind kind = NodeKind::standard);
  ~YcProjectNode() noexcept override;

  ClassId getApiType() const override { return classId; }
  YcProject* getProject() const override;
  NodeKind getKind() const { return kind_; }  // `standard` or `legend`
  virtual bool isCluster() const { return false; }
  bool isLegend() const { return kind_ == NodeKind::legend; }

  // Its chart nodes, at most one for each chart.
  const OneOrMany<Ref<YcStructNode>>& getChartNodes() const { return chartNodes_; }
  YcStructNode* findChartNode(const YcChart& chart) const;  // null without one
  // Makes a missing one, which starts like the default node's in that chart. Null in a chart that
  // shows no nodes.
  YcStructNode* getChartNode(YcChart& chart);
  // Lets go of it. While the chart lives on, removeNodeFromChart comes first.
  void removeChartNode(const YcChart& chart);
  // Takes each out of its chart and lets go of it.
  void removeAllChartNodes();
  // It lies in the chart's bands or is placed freely there. Never true of a legend node.
  bool isShownIn(const YcChart& chart) const;
  // Its subtree or cluster is hidden in it there.
  bool isCollapsedIn(const YcChart& chart) const;

  // While a chart does not show `node`, its links start and end at this one there.
  void standFor(YcProjectNode* node);
  YcStructNode* findChartNodeForLinks(const YcChart& chart) const;

  void showData() override;

  // A new value also reaches those bars that had the old one; the others have one of their own.
  void setCalendar(calendar::GsCalendar* calendar) override;
  void setTimeUnit(TimeUnit unit) override;
  // Whether non-work time interrupts its bars.
  bool isInterruptible() const { return interruptible_; }
  void setInterruptible(bool interruptible);
  BandMarking getBandMarking() const { return bandMarking_; }
  void setBandMarking(BandMarking marking);

  // Gives the target this node's data, settings and look in every chart.
  virtual void copyAttributesTo(YcProjectNode& target) const;

  // The starts and ends of its layers that ask for it are notches of the handler's chart.
  bool providesTimeMarks() const override { return true; }
  void collectTimeMarks(KlTimeNotchHandler& notches) override;

  void fields(Fields& fields) override;

  // How fields are marked when the caller does not say.
  MarkType fieldMarkType = MarkType::none;
  // Among the nodes last given to sortNodesInTreeOrder; the topmost ones have 1.
  int16_t treeLevel = 0;
  uint8_t callerState = 0;  // kept and saved for the caller

 private:
  Ref<YcStructNode> newChartNode(YcChart& chart);
  void copySettingsTo(YcProjectNode& target) const;

  friend YcProjectNode* nodeWithLinksAt(const YcStructNode& chartNode);

  bool interruptible_ = true;
  OneOrMany<Ref<YcStructNode>> chartNodes_;
  YcProjectNode* standsFor_ = nullptr;  // these two name each other
  YcProjectNode* standIn_ = nullptr;
  NodeKind kind_;
  BandMarking bandMarking_ = BandMarking::none;
};

// The project node that a chart node stands for.
YcProjectNode* projectNodeOf(const YcStructNode& chartNode);
// That whose links are drawn there.
YcProjectNode* nodeWithLinksAt(const YcStructNode& chartNode);

}  // namespace engine
