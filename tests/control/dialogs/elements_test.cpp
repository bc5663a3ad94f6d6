#include <gtest/gtest.h>

#include "control/dialogs/dialog_host.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

class LinkAppearances : public InteractionTest {
 protected:
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script script{desktop};
  YcLinkAppearanceCollection links = chart.LinkAppearanceCollection();
  std::vector<std::string> names() {
    std::vector<std::string> all;
    for (const YcLinkAppearance& link : links) all.push_back(link.Name());
    return all;
  }
};

TEST_F(LinkAppearances, AreAdministered) {
  const Snapshot before = snapshot();
  const auto edit = [&] {
    script.click(u"Add link appearance").click(u"Copy link appearance");
    script.cell(0, 1)
        .key(Key::f2)
        .key(controls::keyOf('A'), {.control = true})
        .type(u"Mine")
        .key(Key::enter);
    script.cell(2, 0);
  };
  edit();
  script.click(u"Cancel");
  EXPECT_FALSE(links.AdminElements());
  EXPECT_EQ(snapshot(), before);

  edit();
  script.click(u"OK");
  EXPECT_TRUE(links.AdminElements());
  EXPECT_EQ(names(), (std::vector<std::string>{"Standard", "Mine", "NewLinkappearance1"}));
  EXPECT_FALSE(links.LinkAppearanceByIndex(0).Visible());
  EXPECT_NE(snapshot().picture, before.picture);
}

}  // namespace
}  // namespace gantt
