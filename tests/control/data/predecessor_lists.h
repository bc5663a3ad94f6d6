#pragma once

#include <gantt/gantt.h>

namespace support {

// The built-in table of nodes with one more field, which lists the predecessors of each.
inline constexpr int kPredecessors = 8;

// The records of its links have their ends in the fields 1 and 2.
inline gantt::YcConfigurationStorage withPredecessorLists() {
  gantt::YcConfigurationStorage storage;
  storage.InterfaceDefinition = R"(CSV;Plan;1.0;ANSI
201;Maindata;0
1;ID;0;A32;0101
1;Name;1;A100;0101
1;Start;2;O20;0101
1;End;3;O20;0101
1;Duration;4;I10;0101
1;Done;5;I3;0101
1;Code;6;A32;0101
1;Team;7;A32;0101
1;Predecessors;8;A200;0101
202;Relation;1
2;Note;0;A32;0101
2;Predecessor;1;A32;0101
2;Successor;2;A32;0101
2;Type;3;A2;0101
2;Lag;4;I10;0101
100;0;1;1;-1;-1
101;HIERARCHY;6;-1;-1;.;-1
102;PREDECESSOR_LIST;8;-1;3;4
103;2;-1;3;-1
104;4;-1;-1;5;-1
)";
  return storage;
}

}  // namespace support
