#pragma once

#include "engine/core/project/project_item.h"
#include "engine/links/link_end.h"
#include "foundation/collections/one_or_many.h"
#include "vocabulary/link.h"

namespace engine {

class YcChartLink;
class YcProjectNode;
class YcStructure;

// A relation from one node of a project to another. It belongs to a structure, and each chart that
// shows it has a chart link for it, which the project link holds.
class YcProjectLink : public ProjectItem {
  KL_CLASS(345, 345)

 public:
  explicit YcProjectLink(KlSystem* system, LinkKind kind = LinkKind::standard);
  ~YcProjectLink() noexcept override;

  ClassId getApiType() const override { return classId; }
  YcStructure* getStructure() const;  // null for the default link
  YcProject* getProject() const override;
  LinkKind getKind() const { return kind_; }
  void setKind(LinkKind kind) { kind_ = kind; }
  bool isLegend() const { return kind_ == LinkKind::legend; }

  // It starts at its predecessor. Either end may be missing.
  YcProjectNode* getEnd(LinkEnd end) const { return ends_[static_cast<int>(end)].get(); }
  YcProjectNode* getPredecessor() const { return getEnd(LinkEnd::start); }
  YcProjectNode* getSuccessor() const { return getEnd(LinkEnd::end); }
  bool hasBothEnds() const { return getPredecessor() && getSuccessor(); }
  // Only notes them. `setLinkEnd` also moves the link in its structure and in the charts.
  void setEnds(YcProjectNode* predecessor, YcProjectNode* successor);

  // Its chart links, at most one for each chart.
  const OneOrMany<Ref<YcChartLink>>& getChartLinks() const { return chartLinks_; }
  YcChartLink* findChartLink(const YcChart& chart) const;  // null without one
  // Makes a missing one, which starts like the default link's in that chart.
  YcChartLink& getChartLink(YcChart& chart);
  // These take it, or each, out of the picture and let go of it.
  void removeChartLink(const YcChart& chart, bool deleteSections = false);
  void removeChartLinks();

  void showData() override;

  // Gives the target this link's data, settings, ends and look: that in the tree charts, or that
  // in all the others.
  void copyAttributesTo(YcProjectLink& target, bool ofTreeCharts = false) const;

  void fields(Fields& fields) override;

  // Of a node's links the one with the highest level comes from its main predecessor.
  uint8_t level = 0;
  uint8_t layoutCode = 1;   // for the layout of nets: 1 to 6
  bool reversed = false;    // of bundle links: it leads towards the bundle node
  int8_t relationType = 3;  // kept for the caller; finish to start

 private:
  LinkKind kind_;
  OneOrMany<Ref<YcChartLink>> chartLinks_;
  Ref<YcProjectNode> ends_[2];
};

}  // namespace engine
