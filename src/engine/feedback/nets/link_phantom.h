#pragma once

#include <optional>

#include "engine/feedback/nets/drop_phantom.h"

namespace engine {

class YcAreaObject;
class YcProjectLink;

// A link of a net while its annotation or its middle section is dragged: the annotation's box at
// the new place, and the route through it.
class YcPhantomLinkAnn : public DropPhantom {
  KL_CLASS(377, 377, YcPhantom::classId)

 public:
  // `kind` is PhantomKind::linkSection or linkAnnotation.
  YcPhantomLinkAnn(YcChart& chart, PhantomKind kind);
  ~YcPhantomLinkAnn() noexcept override;
  PhantomKind getKind() const override { return kind_; }

  YcProjectLink* getLink() const { return link_.get(); }
  // Result::linkNotShown for one without a route; nothing is drawn then.
  void setLink(YcProjectLink* link);

  // The part that is dragged. The annotation goes anywhere; with a section it only moves sideways,
  // and with a port not at all.
  LinkRegion region;
  bool showsRoute = false;
  bool orthogonalRoute = true;  // else two straight lines
  bool staysOnSection = false;  // the annotation stops at the ends of the middle section
  bool showsBox = true;

 private:
  // From the start port to a track, along the middle section to another one, and to the end port.
  struct Course {
    Axis run;  // the coordinate that changes along the middle section
    PointWd start;
    PointWd end;
    int32_t firstTrack;
    int32_t lastTrack;

    Span middleSection() const;
  };

  bool isDrawable() const override { return course_.has_value(); }
  void started() override { box_.reset(); }
  void followPointer(YcView& view, Cause) override;
  Figure buildFigure(YcView& view) override;

  bool dragsPort() const;
  const YcAreaObject* findAnnotation() const;
  RectWd annotationBox() const;
  PointWd dropPoint();
  void addRoute(Figure& figure, const YcView& view) const;

  const PhantomKind kind_;
  Ref<YcProjectLink> link_;
  std::optional<Course> course_;
  std::optional<RectWd> box_;
  PointWd centre_;  // of the annotation
};

}  // namespace engine
