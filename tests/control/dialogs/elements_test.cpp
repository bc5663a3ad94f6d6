// All kinds of elements, each in the dialog that administers them.

#include <gtest/gtest.h>

#include "app/base/texts/resource_list.h"
#include "app/elements/highlight.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/global_data.h"
#include "control/dialogs/dialog_host.h"
#include "control/dialogs/element_kinds.h"
#include "support/controls/gallery.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"
#include "ui/elements/base/assignment_dialog.h"

namespace support {

void PrintTo(const ElementsRow& row, std::ostream* out) { *out << row.name; }

namespace {

using namespace gantt;
using controls::Key;
using Names = std::vector<std::string>;

enum ButtonText { kAdd = 14621, kCopy = 14623, kRemove = 14624, kEdit = 14622 };

class Elements : public testing::TestWithParam<ElementsRow>, public User {
 protected:
  Elements() : User(planWithAllElements(GetParam().extendedTables)) {}

  const ElementsRow& kind = GetParam();
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;

  bool open() {
    return detail::callDialog(chart, [&](auto& control, const ui::DialogContext& context) {
      return ui::showDialog(context, control.chart(), {kind.type}).changed;
    });
  }
  Names names() {
    Names all;
    for (const auto& element : ui::handlerOf(control().chart(), kind.type)->getElementList()) {
      all.push_back(platform::toUtf8(element->getName()));
    }
    return all;
  }
  Script& click(Script& user, int button) {
    app::RyGlobalDataHolder& holder = control().holder();
    return user.click(app::KlBATool::loadStringWithKeywordReplacements(
        button, holder.getOrCreateKeywordReplacementsList(kind.type)));
  }
  Script& rename(Script& user, int row, controls::TextView name) {
    user.cell(kind.nameColumn, row).key(Key::f2).key(controls::keyOf('A'), {.control = true});
    return user.type(name).key(Key::enter);
  }
  // Leaves one more element, a copy of the first.
  void changeAll(Script& user) {
    const int count = static_cast<int>(names().size());
    kind.change(user);
    click(user, kAdd);
    rename(user, count, u"Added");
    click(user.cell(kind.nameColumn, 0), kCopy);
    rename(user, count + 1, u"Copied");
    click(user, kind.moveUp);
    click(user.cell(kind.nameColumn, count + 1), kRemove);
    if (kind.edit) kind.edit(click(user.cell(kind.nameColumn, count), kEdit));
  }
  std::string configuration() {
    const YcConfigurationStorage storage = chart.ConfigurationStorage();
    std::string text = storage.Configuration + storage.InterfaceDefinition;
    std::erase(text, '\r');
    return text;
  }
  // Keeps both for a look.
  void expectSamePicture(const std::string& changed, const std::string& fresh) {
    if (changed == fresh) return;
    const std::string name = testing::TempDir() + kind.name;
    writeBytes(name + "-changed.png", changed);
    writeBytes(name + "-fresh.png", fresh);
    ADD_FAILURE() << "a new control shows something else: " << name << "-*.png";
  }
  YcGantt reopened() {
    const ScratchFolder folder;
    chart.Save(folder / "plan.csv");
    YcGantt fresh(chart.ConfigurationStorage());
    fresh.SetSize(1000, 240);
    fresh.Open(folder / "plan.csv");
    return fresh;
  }
};

TEST_P(Elements, AreAsBeforeAfterCancel) {
  const Snapshot before = snapshot();
  Script user(desktop);
  changeAll(user);
  user.click(u"Cancel");
  EXPECT_FALSE(open());
  EXPECT_EQ(snapshot(), before);
}

TEST_P(Elements, AreShownAndStoredAfterOk) {
  const std::string before = chart.RenderPng();
  Names expected = names();
  expected.push_back("Copied");
  Script user(desktop);
  changeAll(user);
  user.click(u"OK");
  EXPECT_TRUE(open());

  EXPECT_EQ(names(), expected);
  EXPECT_NE(configuration().find(kind.stored), std::string::npos) << kind.stored;
  const std::string picture = chart.RenderPng();
  EXPECT_EQ(picture != before, kind.isShown);
  expectSamePicture(picture, reopened().RenderPng());
}

INSTANTIATE_TEST_SUITE_P(, Elements, testing::ValuesIn(elementsRows()),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace support
