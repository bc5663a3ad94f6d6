#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "support/client.h"
#include "support/picture.h"
#include "vocabulary/chart.h"
#include "vocabulary/data.h"
#include "vocabulary/format.h"
#include "vocabulary/frame.h"
#include "vocabulary/layouter.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/position.h"
#include "vocabulary/project.h"
#include "vocabulary/structure.h"

namespace support {

// A net chart with a client of its own, made through the engine's interface. Its nodes have one
// format and show their names; they are made in the order in which they are first named.
class NetScene {
 public:
  // Chains such as "A>B>C A>C D". Nothing is placed yet.
  explicit NetScene(std::string_view chains = "");

  // Nodes and links come with the chart, for the attributes that need it.
  Object<NodeAttr> operator[](const std::string& name);  // made if need be
  Object<LinkAttr> link(const std::string& fromTo) const { return links_.at(fromTo); }  // "A>B"
  Object<LinkAttr> addLink(const std::string& from, const std::string& to);
  void add(std::string_view chains);
  // Members are named with blanks between them, and may be clusters that were added before.
  Object<NodeAttr> addCluster(const std::string& name, std::string_view members);
  // "" is the top. Nothing happens where a cluster would come to lie in itself.
  void setParent(const std::string& member, const std::string& cluster);
  void remove(const std::string& node);
  Object<CollectionAttr> collect(std::string_view nodesOrLinks);

  int tryLayOut(Handle nodes = 0) const;
  void layOut() const { check(tryLayOut(), "the layout"); }
  Object<PositionAttr> cell(int column, int row) const;
  void place(const std::string& name, int column, int row);  // and routes its links

  // Of the shown nodes, by their names: "A(1,1) B(3,1)", as column and row from 1.
  std::string cells() const;
  std::string cellOf(const std::string& name) const;  // "(1,1)"; empty when it is not shown
  int cornersOf(const std::string& fromTo) const;
  int crossings() const;       // between the lines of any two links
  std::string faults() const;  // see clean_net.h

  Handle saveAndLoad() const;  // answers the chart of the loaded project

  Picture paint() const { return paint(chart); }
  Picture paint(Handle anyChart) const;  // the whole of it

  const Client client;
  const Object<ProjectAttr> project;
  const Object<ChartAttr> chart;
  const Object<FormatAttr> format;
  const Object<StructureAttr> clusters;
  const Object<NodeLayouterAttr> layouter;

 private:
  Object<NodeAttr> makeNode(const std::string& name, NodeKind kind);

  std::map<std::string, Object<NodeAttr>> nodes_;
  std::map<std::string, Object<LinkAttr>> links_;  // of parallel ones the last
  struct Membership {
    std::string cluster;
    Object<LinkAttr> link;
  };
  std::map<std::string, Membership> memberships_;  // by the member
};

}  // namespace support
