/*
 * Checks a link type's attributes and its two lists of ports, one for the start and one for the
 * end of a link. The fixture makes a single type of kind 13, and ports reads a whole list back
 * after a test has changed it.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "vocabulary/layouter.h"

namespace support {
namespace {

struct LinkTypes : testing::Test {
  const Client client;
  const Object<ProjectAttr> project = client.create<ProjectAttr>();
  const Object<LinkTypeAttr> type = project.create<LinkTypeAttr>(13);

  // Code first starts the walk and first + 1 continues it, so 9 goes with 10 and 11 with 12. A 0
  // ends the list.
  std::vector<int> ports(int first) const {
    std::vector<int> all;
    for (int port = type.read(first).number; port != 0; port = type.read(first + 1).number) {
      all.push_back(port);
    }
    return all;
  }
};

TEST_F(LinkTypes, Attributes) {
  expectReadings(type, {{/*kind*/ 13, 13},
                        {/*stored14*/ 14, -3},
                        {/*flow*/ 45, 1},
                        {/*firstStartPort*/ 9, 0},
                        {/*addStartPort*/ 5, 0, 4}});
  expectAttributes(type, {{/*stored14*/ 14, -1},
                          {/*stored14*/ 14, 0, 5},
                          {/*flow*/ 45, 2},
                          {/*flow*/ 45, 3, 5},
                          {/*turnTo*/ 1162, 2, 5},
                          {/*kind*/ 13, 1, 4}});
  EXPECT_EQ(ycGetLayouterAttr(client, type, 13, nullptr, 0, nullptr), 30);
  Object<LinkTypeAttr> none;
  EXPECT_EQ(project.tryCreate(3, none), 290);
}

TEST_F(LinkTypes, KeepTwoListsOfPorts) {
  // The start list keeps the sign of -503, while -3 in the end list comes back as 3. Ports 10 and
  // 15 are refused at the start and 1011 at the end, and removing port 2, which was not in the
  // list, is no error.
  expectAttributes(type, {{/*addStartPort*/ 5, 1004},
                          {/*addStartPort*/ 5, 20103},
                          {/*addStartPort*/ 5, -503},
                          {/*addEndPort*/ 6, -3},
                          {/*addEndPort*/ 6, 1},
                          {/*addStartPort*/ 5, 10, 5},
                          {/*addStartPort*/ 5, 15, 5},
                          {/*addEndPort*/ 6, 1011, 5},
                          {/*removeStartPort*/ 7, 20103},
                          {/*removeStartPort*/ 7, 2},
                          {/*removeEndPort*/ 8, 1}});
  EXPECT_EQ(ports(9), (std::vector{1004, -503}));
  EXPECT_EQ(ports(11), (std::vector{3}));
}

TEST_F(LinkTypes, TurnWithTheirPorts) {
  // Three turns leave one port in each list, so a turn replaces the ports of the turn before
  // instead of adding to them.
  type.set(LinkTypeAttr::turnTo, 1).set(LinkTypeAttr::turnTo, 1).set(LinkTypeAttr::turnTo, 3);
  EXPECT_EQ(ports(9), (std::vector{3}));
  EXPECT_EQ(ports(11), (std::vector{1}));
  EXPECT_EQ(type.get(LinkTypeAttr::flow), LinkFlow::topToBottom);
}

}  // namespace
}  // namespace support
