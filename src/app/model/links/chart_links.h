#pragma once

#include <memory>

#include "app/engine_names.h"
#include "app/model/links/link_selection.h"
#include "vocabulary/routing.h"

namespace app {

class LinkRouters;
class RyLinkAppearance;

// Brings links into a chart, and decides how each looks and runs. The engine draws a link as soon
// as both its nodes have a place. While "ShowLogic" or "BarLinksVisible" is off, none is drawn.
// Links to interface nodes are set off by a line of their own, unless an appearance is made for
// them.
class ChartLinks {
 public:
  enum class Lists { kept, rewritten };

  explicit ChartLinks(RyBarChart& chart);
  ~ChartLinks();  // before the engine's chart ends

  LinkSelection& selection() { return selection_; }
  const LinkRouters& routers();  // read when they are first needed

  // Takes from the master settings the lines of marked links and of those without an appearance.
  void updateColors();

  // False when its record cannot be entered.
  bool connectLink(RyLink& link, RyLogicNode& predecessor, RyLogicNode& successor,
                   Lists lists = Lists::kept);
  // The link is about to end.
  void removeLinkFromCollections(RyLink& link);

  // For a link without a record, which only shows what a drag would make.
  void showPhantomLink(GfLink& link);

  // Look and path anew, after the record has changed.
  void updateLink(RyLink& link);
  // The same for what can depend on the dates and layers of a node.
  void updateLinksOfNode(const GfNode& node);
  void routeLinksOfNode(const GfNode& node);  // after it has got other layers
  // These two wait while the chart's updates are suspended. The second lays no link out anew.
  void updateAllLinks();
  void updateAllLinkAppearances();
  void refreshAllLinks();  // like updateAllLinks, but at once
  // The paths of all together, so that none gives way to old ones.
  void routeAllLinks();
  // A path on tracks moves aside for what lies there when it is laid, and stays there. So before
  // the chart is shown after a change, it is laid anew together with those beside it.
  void settlePaths();

  // Links let go of the layers at which they start and end, which are about to be deleted.
  void removeLayerAnchors();

 private:
  enum class Path { kept, laidOut };

  bool showsLinks() const;
  void refreshLink(RyLink& link, Path path);
  void refreshEveryLink(Path path);
  void updateLinkDateRelation(RyLink& link);
  bool applyLinkAppearances(RyLink& link);
  void updateLinkLayerAnchors(RyLink& link, RyLinkAppearance& appearance);

  RyBarChart& chart_;
  LinkSelection selection_;
  std::unique_ptr<LinkRouters> routers_;
  std::unique_ptr<GfHighlight> standardLook_;
  std::unique_ptr<GfHighlight> filteredLook_;
  std::unique_ptr<GfHighlight> markedLook_;
  bool hasLayerAnchors_ = false;  // a link may have one, whatever the appearances say by now
  bool hasTracks_ = false;        // the same
  bool hasLostLink_ = false;      // since their paths were settled
};

}  // namespace app
