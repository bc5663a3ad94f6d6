#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/project/project_tables.h"
#include "foundation/collections/dictionary.h"
#include "foundation/core/time_unit.h"
#include "foundation/tables/reference_object.h"

namespace foundation {
class KlTree;
}

namespace engine {

class Scheduling;
class YcChart;
class YcDataContainer;
class YcProjectLink;
class YcProjectNode;
class YcStructure;

// Net charts can group their ranks by a key from the data of the nodes. A node's extra value stands
// in for an empty field.
struct LayoutRankKey {
  int16_t type = 1;  // an ExtraValueType; `none` groups nothing
  int16_t container = 0;
  int16_t entry = 1159;
  int32_t timeUnit = 8;  // to which dates are aligned: a TimeUnit
  int32_t divisor = 1;   // of numbers
};

// The data of a plan: its nodes, the structures that link them, their records and calendars, and
// the charts that show them. The project owns all of these.
//
// What is done with them stands beside it: editing.h, hierarchy.h, placing.h and
// scheduling.h; the routing of links is in layout/routing.h.
class YcProject : public KlObject, public ProjectTables, public KlRObj {
  KL_CLASS(343, 343)

 public:
  explicit YcProject(KlSystem* system);
  ~YcProject() noexcept override;
  YcProject(const YcProject&) = delete;
  YcProject& operator=(const YcProject&) = delete;

  // The project that owns a node, chart, structure or other object of its tables; else null.
  static YcProject* of(const KlRObj& object);
  // Whether an object belongs to another project, to a chart or structure of one, or is one.
  bool isForeign(const KlObject& object) const;

  ClassId getApiType() const override { return classId; }
  const KlRObj* getRefObj() const final { return this; }
  ClassId getHolderType() const override { return classId; }
  ClassId getOwnerClassId() const override { return classId; }

  // In the order in which they came. They are not held.
  std::vector<YcProjectNode*> getNodes() const;
  std::vector<YcChart*> getCharts() const;
  std::vector<YcProjectLink*> getLinks() const;  // structure by structure

  // The two structures that every project has. The root stands above the top-level nodes of the
  // tree; it is in no table and has no handle.
  YcStructure& getMainTree() const { return *mainTree_; }
  YcStructure& getMainNet() const { return *mainNet_; }
  YcProjectNode& getRootNode() const { return *rootNode_; }
  KlTree& getTree() const;  // the logic structure of the main tree
  YcStructure& getDefaultStructure(const YcChart& chart) const;  // the one of the two that it shows
  // The tree, the net, then those that the caller made.
  std::vector<YcStructure*> getStructures() const;
  std::vector<YcStructure*> getStructuresWith(const YcProjectNode& node) const;

  // Takes all chart nodes and chart links out of the chart, and the chart out of the project.
  // Errors of KlTableManager::deleteObject pass.
  void deleteChart(YcChart& chart);
  // Drops all nodes, links and data containers. The charts stay.
  void resetStructures();

  // A node's place across the flow in the layout of nets; 0 for none. Below 1 removes it.
  int32_t getFixedPosition(const YcProjectNode& node) const;
  void setFixedPosition(YcProjectNode& node, int32_t position);
  // A KlString, KlInteger or KlUniqueTime that the caller keeps with a node, or null.
  KlObject* getExtraValue(const YcProjectNode& node) const;
  void setExtraValue(YcProjectNode& node, KlObject* value);
  // The links that the layout of nets has made for collapsed nodes.
  KlSet& getGeneratedLinks() const { return *generatedLinks_; }

  Scheduling& getScheduling() const { return *scheduling_; }

  // The words of its date formats, where it has its own.
  YcDataContainer* getCalendarTextDC() const { return calendarTexts_.get(); }
  void setCalendarTextDC(YcDataContainer* texts);

  void fields(Fields& fields) override;
  void reorganize() override;

  KlString name;
  Seconds referenceTime = 0;  // kept for the caller
  LayoutRankKey layoutRankKey;

 private:
  void makeStructures();
  void adoptStructures();
  void emptyChart(YcChart& chart);
  void dropChartLinks(YcChart& chart);
  void dropChartNodes(YcChart& chart);
  void emptyTable(ProjectTable table);
  void structureField(Fields& fields, Ref<YcStructure>& structure);
  void nameField(Fields& fields);
  void adoptOldLinks();

  Ref<YcStructure> mainTree_;
  Ref<YcStructure> mainNet_;
  Ref<YcProjectNode> rootNode_;
  Ref<KlObjectKeyDictionary> fixedPositions_;
  Ref<KlObjectKeyDictionary> extraValues_;
  Ref<KlSet> generatedLinks_;
  Ref<YcDataContainer> calendarTexts_;
  std::unique_ptr<Scheduling> scheduling_;
  Ref<KlObjectTable> oldLinks_;  // while a file is loaded in which the project kept its links
};

// Refuses an object of another project than the chart's with `foreignObject`. Null belongs to all.
void refuseForeign(const YcChart& chart, const KlObject* object);

}  // namespace engine
