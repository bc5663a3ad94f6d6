#pragma once

#include <vector>

#include "engine/core/structure/node_graph.h"
#include "foundation/logic/net.h"

namespace engine {

class YcBundleLink;
class YcBundleNode;
class YcStructure;

// A structure as one chart shows it. Links that are tied into a bundle are missing in this net;
// two bundle links stand for each, one to the bundle's node and one from it. Bundles are made in
// bundling.h, and end here.
class YcChartStructure : public KlNet {
  KL_CLASS(1716)

 public:
  YcChartStructure();  // for loading
  YcChartStructure(YcStructure& structure, YcChart& chart);

  YcStructure& getStructure() const { return *structure_; }
  YcChart& getChart() const { return *chart_; }
  NodeGraph graph() const { return NodeGraph(*this); }
  std::vector<YcBundleNode*> getBundleNodes() const;

  // Between the ends that it has.
  void enterLink(YcProjectLink& link);
  // These untie what is tied.
  void removeLink(YcProjectLink& link);
  void removeNode(YcProjectNode& node);

  // Both are entered in their tables and in this net, and look like the defaults.
  YcBundleNode& createBundleNode();
  YcBundleLink& createBundleLink(YcProjectNode& from, YcProjectNode& to);
  // The link leaves this net and the picture; the bundle link stands for it.
  void addBundleMember(YcProjectLink& link, YcBundleLink& carrier);
  bool isTied(const YcProjectLink& link) const { return getReplacementLinks(link); }
  // The bundle links that stand for a link; null when it is not tied.
  KlOrdCltn* getReplacementLinks(const YcProjectLink& link) const;

  // The links that these have carried are themselves again, and are drawn if the bundle was.
  // `untieLink` frees all that share the link's way into the bundle; false when it is not tied.
  // What is left of a bundle goes as well when it no longer joins two nodes on each side and as
  // many as the chart asks for.
  bool untieLink(YcProjectLink& link);
  void deleteBundleLink(YcBundleLink& link);
  void deleteBundleNode(YcBundleNode& node);

  void fields(Fields& fields) override;

 private:
  void release(YcBundleLink& carrier);
  void restore(YcProjectLink& link, bool draw);
  void checkBundleSize(YcBundleNode& node);

  YcStructure* structure_ = nullptr;  // holds this object
  YcChart* chart_ = nullptr;
  Ref<KlObjectKeyDictionary> carriers_;  // of each tied link a list
};

// The one in which a bundle node or bundle link lies; null for what is no part of a bundle.
YcChartStructure* chartStructureOf(const YcBundleNode& node);
YcChartStructure* chartStructureOf(const YcBundleLink& link);

}  // namespace engine
