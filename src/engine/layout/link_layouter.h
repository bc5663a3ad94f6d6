#pragma once

#include <exception>
#include <functional>

#include "engine/layout/routing_queue.h"
#include "engine/links/port.h"
#include "foundation/tables/reference_object.h"

namespace engine {

class YcLayerDef;
class YcLinkType;

// One link while it is being routed.
struct YcLinkInfo {
  struct End {
    YcStructNode* node = nullptr;
    PortCode code = {};
    Ref<YcPort> port = {};  // held, so that it stays when the old path leaves it
  };

  YcChartLink& link;
  End start;
  End end;
  Axis orientation = Axis::row;  // of the bands in which the link mostly runs
  RouteWishes wishes = {};

  End& at(LinkEnd which) { return which == LinkEnd::start ? start : end; }
  const End& at(LinkEnd which) const { return which == LinkEnd::start ? start : end; }
};

// Gives links their ports and their paths. Links that join their ports directly need no more than
// this class; the layouter of each kind of chart chooses the bands for the others.
class YcLinkLayouter : public KlObject, public KlRObj {
 public:
  explicit YcLinkLayouter(KlSystem* system) : KlRObj(system) {}

  // Both nodes are drawn. A link that needs bands waits while routing is held, and while the
  // chart's layout is suspended.
  void routeChartLink(YcChartLink& link, YcStructNode& from, YcStructNode& to,
                      const RouteWishes& wishes = {});

  // Holds are counted for each chart. When the last one ends, the links that wait are routed.
  void hold(YcChart& chart);
  void release(YcChart& chart);
  void resume(YcChart& chart);  // ends all holds
  // Unless routing is held or the layout suspended: those that are still in the project and whose
  // ends are drawn.
  void processPendingRoutes(YcChart& chart);
  // See settleLinks. Routing isn't held.
  virtual void settle(YcChart&) {}

  // Finds or makes the ports for the codes, and gives them the link's symbols. False when a node
  // has none to give.
  virtual bool assignPorts(YcLinkInfo& info);

 protected:
  // The part of a node by which a link type chooses the side that looks at the other node.
  virtual RectWd getNodeBox(const YcStructNode& node) const;
  // The layer of a node at which those links start or end that name none.
  virtual YcLayerDef* getUsualLayer(const YcStructNode&, LinkEnd) const { return nullptr; }
  // One of the ports that the link's type allows, of which there are several.
  virtual PortCode choosePortCode(const YcLinkInfo& info, LinkEnd end,
                                  const std::vector<PortCode>& codes) const;
  // Builds the chain of sections between the two ports, or none. The old one is gone.
  virtual void route(YcLinkInfo& info) = 0;
  // The type that chooses the ports which a link has not fixed; null leaves them as they are.
  virtual YcLinkType* getTypeOf(const YcChartLink& link) const;
  // A link that can't be routed must not keep the others of its batch out of the chart. So each has
  // its turn, and the first error passes on at the end.
  class Turns {
   public:
    void take(const std::function<void()>& route);
    void end() const;

   private:
    std::exception_ptr error_;
  };
  // Routes the links that have waited, with `routeRequest`: in the order in which they came.
  virtual void routeBatch(YcChart& chart, std::vector<RouteRequest> requests);
  // A layouter that measures the bands after its batch may route while their layout is suspended.
  enum class WhileLayoutWaits { wait, route };
  void routeRequest(const RouteRequest& request, WhileLayoutWaits mode = WhileLayoutWaits::wait);

 private:
  // The link's own code, unless it leaves the choice to a link type.
  PortCode findPortCode(const YcLinkInfo& info, LinkEnd end) const;
  void routeNow(YcLinkInfo info);
  void layLink(YcLinkInfo& info);
  void takeBack(YcLinkInfo& info);
  void routeWaitingLinks(YcChart& chart);
};

// Holds the routing of a chart's links for a scope.
class [[nodiscard]] HoldRouting {
 public:
  explicit HoldRouting(YcChart& chart);
  ~HoldRouting() noexcept(false);
  HoldRouting(const HoldRouting&) = delete;
  HoldRouting& operator=(const HoldRouting&) = delete;

 private:
  YcChart& chart_;
  Ref<YcLinkLayouter> layouter_;
  int errorsUnderWay_;
};

}  // namespace engine
