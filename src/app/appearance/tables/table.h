#pragma once

#include <array>
#include <memory>
#include <vector>

#include "app/appearance/formats/formats_highlights.h"
#include "app/chart_types.h"

namespace app {

class InstalledTable;
class RyAppearance;
enum class TableTitles : uint32_t;

// The ID strings of the two highlights that every table has.
inline constexpr TextView kStandardCaptionId = u"RY_STANDARD_LIST_CAPTION";
inline constexpr TextView kStandardListId = u"RY_STANDARD_LIST";
// Those two, and the rows of groups: what they stand for says who has them, and no filter does.
bool isBuiltInRow(const RyAttribute& highlight);

inline constexpr int kMaxTableColumns = kMaxFormatFields;

// The definition of a table beside the diagram: the highlights of its rows in rising priority, and
// the formats that these name. The caption's format defines the columns.
class RyTable : public RyAttribute {
 public:
  enum : Slot {
    kStartWithDefaults = 0,  // the stored widths are ignored
    kUpdateBehaviorName = 1,
    kTreeViewStyle = 2,
    kTreeViewStyleColumnManually = 3,
    kStandardCaptionHighlightName = 5,
    kStandardListHighlightName = 7,
    kInteractiveColumnWidth = 8,  // a list by columns; it takes no part in equality
  };

  RyTable(const RyInterface& interface, const RyDataTableHandler& dataTables);
  RyTable(const RyTable& other);
  ~RyTable() override;

  ElementHandler<RyHighlight>& highlights() { return highlights_; }
  const ElementHandler<RyHighlight>& highlights() const { return highlights_; }
  RyFormatHandler& formats() { return formats_; }
  const RyFormatHandler& formats() const { return formats_; }

  // Each is null when there is none.
  RyHighlight* getHighlight(TextView name) const { return highlights_.find(name); }
  RyFormat* getFormat(TextView name) const { return formats_.find(name); }
  RyFormat* getFormatOf(const RyHighlight* highlight) const;
  RyHighlight* getStandardCaptionHighlight() const;
  RyHighlight* getStandardListHighlight() const;
  RyFormat* getStandardCaptionFormat() const { return getFormatOf(getStandardCaptionHighlight()); }
  RyFormat* getStandardListFormat() const { return getFormatOf(getStandardListHighlight()); }
  TextView getStandardCaptionHighlightName() const;
  TextView getStandardListHighlightName() const;

  bool isTreeViewStyle() const { return evaluateYesNoString(kTreeViewStyle); }
  bool isTreeViewStyleColumnManually() const {
    return evaluateYesNoString(kTreeViewStyleColumnManually);
  }
  int getNoOfColumns() const;
  int getInteractiveColumnWidth(int column) const;  // columns count from 0; 0 when it has none
  void setInteractiveColumnWidth(int column, int width);
  // These two need the caption's format. False, and no change, for quotes that its list can't hold.
  Text getColumnTitle(int column) const;
  bool setColumnTitle(int column, TextView title);
  // In the first format that gives the field one; else kNoField.
  int getDataFieldOfFormatField(TextView fieldName) const;

  // Completes what was read, once: the standard elements are there and stand first, all formats
  // reach across all columns, and every column has a width.
  void normalize();

  // Gives the groups of a level (from 0) a highlight and a format, like those of the level above.
  // False when they have them.
  enum class GroupRows { expanded, collapsed };
  bool createLevelAppearance(int level, GroupRows rows);
  // The same for the groups of a hierarchy, which look like all rows.
  bool createHierarchyAppearance(GroupRows rows);

  // Copies of its kinds of rows, each format with the widths of the columns.
  std::vector<std::unique_ptr<RyAppearance>> getAppearanceSamples();

  // --- In the chart. The same table can stand on both sides. ---

  bool installTable(RyTablePosition side, TableTitles titles, RyBarChart& chart);  // false: it is
  bool removeTableFromChart(RyTablePosition side);  // false: it isn't
  InstalledTable* installedAt(RyTablePosition side) const;
  bool isTableInstalled(RyTablePosition side) const { return installedAt(side) != nullptr; }

  void setDefaults(int subType = kNoSubType) override;
  // Maps are named by a format, filters by a highlight: `which.subElement` says by which one.
  Text getRefElementName(ElementType type, const ElementReferencingStruct& = {}) const override;
  void setRefElementName(ElementType type, TextView name,
                         const ElementReferencingStruct& = {}) override;
  KlBAListItemObject* getReferenceElement(ElementType type, const KlBAListItemObList& list,
                                          const ElementReferencingStruct& = {}) override;
  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override;

 private:
  std::vector<OwnedPart> parts(TextView section) override;
  void afterReading() override;

  RyAttribute* getReferrer(ElementType type, const ElementReferencingStruct& which) const;
  void normalizeHighlight(RyHighlight& highlight);
  void makeStandard(RyHighlight& highlight, TextView name, Slot nameSlot);
  void addAppearance(TextView id, TextView usualName, const RyHighlight* model);
  void normalizeColumns();
  void createStandardElements();
  void moveStandardElementsToFront();

  const RyInterface* interface_;
  const RyDataTableHandler* dataTables_;
  ElementHandler<RyHighlight> highlights_;
  RyFormatHandler formats_;
  bool normalized_ = false;
  Transient<std::array<std::unique_ptr<InstalledTable>, 2>> installed_;
};

}  // namespace app
