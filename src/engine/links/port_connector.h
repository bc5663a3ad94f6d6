#pragma once

#include "engine/links/connector_route.h"
#include "engine/links/unique_section.h"
#include "vocabulary/routing.h"

namespace engine {

class YcFreeAnnotation;

// The whole of a link in a bar chart: its first object is the start port, its next object the end
// port. It works its route out whenever it is asked, and so follows its bars without being routed
// again.
class YcPortConnector : public YcUnqLinkSect {
  KL_CLASS(1604, 1604, 32, 28, 50, 27)

 public:
  explicit YcPortConnector(KlSystem* system = nullptr, YcBand* fromBand = nullptr,
                           YcProjectLink* link = nullptr);
  ~YcPortConnector() noexcept override;

  RoutingKind getKind() const { return kind_; }  // all but `direct` take a corridor
  void setKind(RoutingKind kind) { kind_ = kind; }

  // It lies in the row of its start, and is drawn by the chart. A freely placed node has no row.
  void insertIntoRaster(YcBand* row, YcBand* annotationBand = nullptr) override;
  bool isPlaced() const override { return getBand() || getDrawingPriority() != 0; }

  // The links of a row keep the order in which they were first placed: one that is routed again is
  // found by halves, and goes back to where it was.
  int compare(const KlObject* other) const override;

  // The annotation stands on the straight line between the two ends, at that share of it.
  YcAreaObject* getAnnotationObject() const override;
  YcAreaObject* ensureAnnotation() override;
  std::optional<RectWd> getAnnotationBox() const override;
  void setAnnotationPercent(int32_t percent);  // ignored above 100

  // How it runs from the bar at one of its ends to the row of the other one. Nothing for one that
  // may show more there than a line at right angles.
  struct Course {
    const YcPort* port;
    int32_t turnX;     // beside the bar
    int32_t passageX;  // and where that begins
    int32_t passageY;
    std::array<int32_t, 3> look;
    auto operator<=>(const Course&) const = default;
  };
  std::optional<Course> getCourseFrom(LinkEnd bar) const;

  Route getRoute() const;  // on a page, the part of that through the whole chart
  std::vector<PointWd> getPoints() const override;
  // Where it lies between its ends. The second box holds every way that the route can take,
  // whatever other nodes do.
  RectWd getBoundingBox() const override;
  UpdateBox getUpdateBox() const override;
  // Both boxes, and the ends for which they were measured. A picture needs all of them.
  struct Extent {
    Connection ends;
    RectWd box;
    UpdateBox update;
  };
  std::optional<Extent> getExtent() const;
  bool overlapsRange(Span range, Axis axis) const override;
  // All of these ways lie in it, by the dates of its bars: most links of a long plan lie years away
  // from a picture. It remembers them until the chart's list hears that a bar has moved.
  Span getReach() const;
  void forgetReach() { reach_.stamp = 0; }

  // It is found from some distance: the rectangle counts five times its size.
  KlObject* identify(const RectWd& rect) override;
  bool touchesRectAlongLink(const RectWd& rect, Reach reach) override;

  bool runsOnBands() const override { return false; }
  void drawItself(YcView& view) override;
  void drawBetween(const Connection& ends, YcView& view);

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  void leaveToChart();
  std::optional<Connection> getConnection() const;
  std::optional<Route> getSavedRoute() const;
  Route getRoute(const Connection& connection) const;
  YcFreeAnnotation* placeAnnotation(const Connection& connection) const;  // null if none is drawn
  UpdateBox measure(const Connection& connection) const;
  UpdateBox withWaysAside(UpdateBox update) const;
  Span measureReach() const;
  bool isHitBy(const RectWd& rect) const;
  bool isInSight(const Route& route, YcView& view) const;
  KlLineAttributes getLineStyle() const;

  Ref<YcFreeAnnotation> annotation_;
  uint64_t serialNumber_ = 0;
  int32_t annotationPercent_ = 50;
  RoutingKind kind_ = RoutingKind::byChart;
  struct {
    uint32_t stamp = 0;
    Span x;
  } mutable reach_;
};

// How far its connectors lead straight away from the symbols of their ports.
int32_t stubLengthIn(const YcChart& chart);

}  // namespace engine
