#pragma once

#include "engine/raster/arrival_list.h"
#include "engine/raster/bands/band.h"

namespace engine {

// A column that keeps its objects in the order of their arrival. It may hold one for each row of
// the chart, and draws few of them: those are listed apart, so that a picture visits no others.
class ListBand : public YcBand {
 public:
  void addGraphObj(YcGraphObject& object) override;
  void removeGraphObj(YcGraphObject& object) override;
  void changedPosition(YcGraphObject& object) override;  // it becomes the last one
  void removeGraphObjects() override;
  int getObjectCount() const override { return static_cast<int>(objects_.size()); }
  std::vector<Ref<YcGraphObject>> getObjects() const override;
  bool includes(const YcGraphObject& object) const { return objects_.includes(object); }
  bool isEmpty(Depth depth = Depth::own) const override;
  Hit identify(const RectWd& rect) override;

  void reorganize() override;

 protected:
  ListBand(YcChart* chart, BandType type);

  // Whether this band draws and finds an object, and not its row or the chart.
  virtual bool shows(const YcGraphObject& object) const;
  // Whether the chart finds it, as it does draw it.
  virtual bool leavesToChart(const YcGraphObject& /*object*/) const { return false; }
  void objectFields(Fields& fields);

  ArrivalList objects_;
  ArrivalList shown_;

 private:
  void takeLoadedObjects();

  Ref<KlCollection> loadedObjects_;  // until reorganize
};

}  // namespace engine
