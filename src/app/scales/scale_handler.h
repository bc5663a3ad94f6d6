#pragma once

#include <array>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "app/scales/scale.h"

namespace app {

// Owns the scales of one axis, and shows the current one in a chart. The first installation binds
// it to that chart. Which places and areas are on, it asks the chart each time.
class RyScaleHandlerBase : public ElementHandler<RyScale> {
 public:
  ~RyScaleHandlerBase() override;

  RyScale* getCurrRyScale() const { return find(currentName_); }  // null when no scale has the name
  const Text& getCurrScaleName() const { return currentName_; }
  void setCurrScaleName(TextView name) { currentName_ = name; }
  // The same, and that scale is shown and written into the configuration. False for the present
  // name. Where the rules of "CalcScale" choose a scale, they win.
  bool setCurrentScaleName(TextView name);
  void writeCurrentScaleName(KlBAIniFile& ini);

  // With the cells of the scales above and below the diagram; a numeric scale has only the first.
  bool installCurrentScaleIntoChart(RyBarChart& chart, const GfPosition* top,
                                    const GfPosition* bottom);
  // Anew, as it is defined now, and with the grids that were shown. The first scale stands in for
  // an unknown name. False without a chart or a scale.
  bool installCurrentScaleIntoChart();
  // False when none was installed. `dropped` also deletes the axis.
  enum class Binding { kept, dropped };
  bool uninstall(Binding binding = Binding::kept);
  bool isInstalled() const { return installed_; }
  void applyToChart(RyBarChart&) override { installCurrentScaleIntoChart(); }

  // Lays the grids of a kind over their areas, or takes them out.
  void updateGridsInAreas(bool show, GridKind kind);

  // Null where there is none.
  GfAxis* getGfAxis() const { return axis_.get(); }
  GfScale* getEngineScale(ScalePlace place) const;
  std::vector<GfSection*> getEngineSections() const;  // in the order of the axis
  GfSection* getEngineSectionAt(int64_t timeOrValue) const;
  RySection* getSectionOf(const GfSection& section) const;

  // What is shown, in seconds or values; 0 without an axis.
  int64_t getScaleStart() const { return getBound(Bound::start); }
  int64_t getScaleEnd() const { return getBound(Bound::end); }
  // As a change by the user. Answers the former width; one beyond the limits changes nothing.
  double storeUnitWidth(GfSection& section, double width);
  // How long a section is in a view; 0 when it cannot be seen.
  int getSectionPixelWidth(const GfView& view, const GfSection& section) const;

  std::unique_ptr<RyAttribute> newElement() const override;
  // Its own keys stand in the section that bears the base name.
  bool readSettings(KlBAIniFile& ini) override;
  void writeSettings(KlBAIniFile& ini) override;
  bool isEssentialElement(TextView name) const override { return name == currentName_; }
  // The current name follows a renamed scale.
  void handleElementUsage(KlBAElementUsageDescriptor& descriptor) override;
  virtual bool isEqualHandler(const RyScaleHandlerBase& other) const;

 protected:
  enum class Bound { start, end };
  struct Range {
    int64_t start;
    int64_t end;
    bool operator==(const Range&) const = default;
  };

  RyScaleHandlerBase(ScaleKind kind, const Description& description, RyGlobalDataHolder* holder);
  RyScaleHandlerBase(const RyScaleHandlerBase& other);  // is bound to no chart

  RyBarChart* getChart() const { return chart_; }
  RyScale* getInstalledScale() const { return installedScale_.get(); }
  Range getRangeOf(const GfSection& section) const;
  // Moves an end of the scales, their band and the axis; a time axis only grows. Unless forced,
  // false when it is there already.
  bool moveBound(Bound bound, int64_t to, bool force);
  bool moveBounds(Range range, bool force);
  int64_t getAxisBound(Bound bound) const;
  void setAxisBound(Bound bound, int64_t to);
  virtual void noteChangeByUser();

  virtual Range getAxisRange() const = 0;   // of a new axis
  virtual Range getShownRange() const = 0;  // of a scale that is installed
  virtual Text chooseAutomatically(const std::vector<Text>& rules) const = 0;
  // Null for a place that is off.
  virtual std::unique_ptr<GfScale> createEngineScale(ScalePlace place) const = 0;
  virtual std::vector<const GfRect*> getGridAreas(GridKind kind) const = 0;
  virtual void distributeSectionStarts(RyScale&) {}
  // For what else in the chart depends on the sections.
  virtual void afterInstalling() {}
  virtual void beforeUninstalling() {}

 private:
  struct Place {
    std::unique_ptr<GfPosition> cell;
    std::unique_ptr<GfScale> scale;
  };

  bool initializeDefaultElement(RyAttribute& element) override;
  void elementLeaves(RyAttribute& element) override;
  bool isOfTime() const { return kind_ == ScaleKind::time; }
  void bind(RyBarChart& chart, const GfPosition* top, const GfPosition* bottom);
  RyScale* chooseScale();
  void applyScale(RyScale& scale);
  void removeScale();
  void unbind();
  void giveBandTheAxis(const GfAxis* axis);
  int64_t getBound(Bound bound) const;

  ScaleKind kind_;
  Text currentName_;
  std::vector<Text> automaticRules_;

  RyBarChart* chart_ = nullptr;
  std::unique_ptr<GfAxis> axis_;
  std::unique_ptr<GfPosition> bandCell_;  // in the band that has the axis
  std::array<Place, 3> places_;
  std::array<std::optional<int64_t>, 2> shownBounds_;
  bool installed_ = false;
  Watched<RyScale> installedScale_;
  std::set<GridKind> shownGrids_;
};

}  // namespace app
