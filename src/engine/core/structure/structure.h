#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "engine/core/structure/node_graph.h"
#include "engine/core/structure/structure_findings.h"
#include "foundation/collections/dictionary.h"
#include "foundation/tables/reference_object.h"
#include "foundation/tables/table_manager.h"
#include "vocabulary/structure.h"

namespace engine {

class YcChart;
class YcChartStructure;
class YcClusterFrame;
class YcProject;

// Says how nodes of a project hang together, as a tree or as a net, and owns the links between
// them. A chart in which links are tied into bundles sees a chart structure of its own.
class YcStructure : public KlObject, public KlTableManager, public KlRObj {
  KL_CLASS(1700, 1700)

 public:
  // Result::badStructureKind for another kind than tree and net.
  explicit YcStructure(KlSystem* system, StructureKind kind = StructureKind::net);
  // Around a logic structure that an old file holds.
  YcStructure(KlSystem* system, KlLogicStructure& logic);
  ~YcStructure() noexcept override;

  ClassId getApiType() const override { return classId; }
  ClassId getHolderType() const override { return classId; }
  ClassId getOwnerClassId() const override { return classId; }
  YcProject* getProject() const;
  StructureKind getKind() const;
  bool isTree() const { return getKind() == StructureKind::tree; }

  // The one table, that of the links. Result::wrongClass for other classes and types.
  TypedTable getTable(ClassId classId) override;
  ClassId getClassOfType(int typeCode) override;
  KlObjectTable* findLinkTable() const { return linkTable_.get(); }  // null while it is not made
  TableType getLinkTableKind() const { return typeOf(findLinkTable()); }
  void createLinkTable(int kind);  // Result::tableExists once it is made
  LinkList getLinks() const;       // also those that lack an end
  bool ownsLink(const YcProjectLink& link) const;
  // Takes a link without ends out of the table. It ends, unless somebody holds it.
  void dropLink(YcProjectLink& link);

  KlLogicStructure& getLogicStructure() const { return *logic_; }
  NodeGraph graph() const { return NodeGraph(*logic_); }
  // As a chart sees it: with its bundles in place of the links that are tied into them.
  NodeGraph graphIn(const YcChart* chart) const;
  // Also true of the bundle nodes of its charts.
  bool holds(const YcProjectNode& node) const;

  // These change the logic structure and the chart structures, and nothing else: see editing.h for
  // what callers want. A link is entered between the ends that it has, and needs both.
  void addNode(YcProjectNode& node);
  void removeNode(YcProjectNode& node);
  // False when a tree would get a second parent or a circle.
  bool canLink(const YcProjectLink& link, YcProjectNode& from, YcProjectNode& to) const;
  // Where it is tied into a bundle it is untied, unless that is the chart `keepsTie`.
  void addLink(YcProjectLink& link, const YcChart* keepsTie = nullptr);
  void removeLink(YcProjectLink& link, const YcChart* keepsTie = nullptr);
  // No nodes any more. Its links leave the charts and lose their ends.
  void clear();

  YcChartStructure* findChartStructure(const YcChart& chart) const;  // null without one
  YcChartStructure& getChartStructure(YcChart& chart);  // a missing one starts as a copy
  std::vector<YcChartStructure*> getChartStructures() const;
  void removeChartStructure(const YcChart& chart);  // with its bundles
  // Whether bundle links stand for the link in that chart.
  bool isTiedIn(const YcChart& chart, const YcProjectLink& link) const;
  KlOrdCltn& getBundleNodes() const { return *bundleNodes_; }

  void fields(Fields& fields) override;
  void reorganize() override;

  // Those that show its clusters. They enter and leave by themselves, and are told when it ends.
  std::unordered_set<YcClusterFrame*> clusterFrames;
  StructureFindings findings;  // not saved
  int32_t option = 1;          // kept for the caller

 private:
  Ref<KlObjectTable> linkTable_;
  Ref<KlLogicStructure> logic_;
  Ref<KlObjectKeyDictionary> chartStructures_;  // by chart
  Ref<KlOrdCltn> bundleNodes_;
};

}  // namespace engine
