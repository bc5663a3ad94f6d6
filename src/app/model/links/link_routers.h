#pragma once

#include <map>
#include <memory>
#include <vector>

#include "app/engine_names.h"
#include "vocabulary/routing.h"

namespace app {

class KlBAIniFile;
class RyMultiProject;

// The engine's routers of a Gantt chart. Each knows at which ports the links of one relationship
// may leave and enter a bar; orthogonal links have other ports than the rest.
class LinkRouters {
 public:
  struct Ports {
    std::vector<int> predecessor;
    std::vector<int> successor;
  };
  struct Router {
    Ports ports;
    std::unique_ptr<GfLinkRouter> engine;
  };

  // From section "BarRelationships", for "FS", "FF", "SS", "SF" and the holder's further
  // relationships.
  LinkRouters(RyMultiProject& project, KlBAIniFile& ini);
  ~LinkRouters();

  // By the name or the key of a relationship. An unknown one counts as "FS", and so do all while
  // "GraphicalRelationships" is off.
  const Router& getLinkRouter(TextView relationship, RoutingKind routing) const;

 private:
  struct Pair {
    Router orthogonal;
    Router other;
  };

  bool graphicalRelationships_ = true;
  std::vector<Pair> routers_;  // by relationship
  std::map<Text, std::size_t, std::less<>> relationships_;
};

}  // namespace app
