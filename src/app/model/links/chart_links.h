#pragma once

#include <memory>
#include <optional>

#include "app/engine_names.h"
#include "app/model/links/link_selection.h"
#include "vocabulary/routing.h"

namespace app {

class LinkRouters;
class RyLinkAppearance;

// Brings links into a chart, and decides how each looks and runs. While the layout attribute
// "ShowLogic" is off, links are connected and scheduled, but not drawn.
class ChartLinks {
 public:
  struct Connect {
    bool layOut = true;
    bool schedule = false;
    bool isNew = false;  // the application is asked, and the link gets its ID
    bool rewriteLists = false;
  };

  explicit ChartLinks(RyBarChart& chart);
  ~ChartLinks();  // before the engine's chart ends

  LinkSelection& selection() { return selection_; }

  // Takes the lines of links without an appearance, and the default routing, from the settings.
  void updateColors();

  // False when the application refuses a new link, or its record cannot be entered.
  bool connectLink(RyLink& link, RyLogicNode& predecessor, RyLogicNode& successor, Connect how);
  // The link is about to end.
  void removeLinkFromCollections(RyLink& link);

  // Look and path anew, after the record has changed.
  void updateLink(RyLink& link);
  // After the dates, the layers or the place of a node have changed.
  void updateLinksOfNode(const GfNode& node);
  // These two wait while the chart's updates are suspended. The second leaves the paths alone.
  void updateAllLinks();
  void updateAllLinkAppearances();
  // Like updateAllLinks, but at once, and each link chooses its router again.
  void refreshAllLinks();

  // Links let go of the layers at which they start and end, which are about to be deleted.
  void removeLayerAnchors();
  // Sets off the links between filtered nodes and their neighbours outside the filter.
  void setFilteredLinkHighlights(bool on);

 private:
  struct Refresh {
    bool resetHighlights = false;
    bool layOut = true;
    bool newRouter = true;
  };

  bool showsLinks() const;
  void refreshLink(RyLink& link, Refresh how);
  void refreshEveryLink(Refresh how);
  void resetLinkHighlights(RyLink& link);
  void updateLinkDateRelation(RyLink& link);
  bool applyLinkAppearances(RyLink& link);
  void applyAppearance(RyLink& link, RyLinkAppearance& appearance);
  void setLinkRouting(RyLink& link, RoutingKind routing);
  void chooseRouter(RyLink& link, RoutingKind routing);

  RyBarChart& chart_;
  LinkSelection selection_;
  std::unique_ptr<LinkRouters> routers_;
  std::unique_ptr<GfHighlight> standardLook_;
  std::unique_ptr<GfHighlight> filteredLook_;
  RoutingKind defaultRouting_;
};

}  // namespace app
