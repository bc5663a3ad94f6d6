/*
 * Checks that elements of the appearance lose nothing on their way through the configuration, a
 * clone and a portable text. The first test takes one handler after another, fills an element with
 * distinct values, and compares its saved text after each way. The second saves a whole project
 * and draws it again from that text.
 */
#include <gtest/gtest.h>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/links/link_appearance.h"
#include "app/appearance/maps/map_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/elements/portable_text.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::ChartFixture;

std::vector<RyHandler*> handlersOfAppearance(ChartFixture& plan) {
  RyFormatsHighlights& formats = plan.project().getFormatsHighlights();
  return {&formats.nodeFormats(),
          &formats.nodeAppearances(),
          &formats.boxFormats(),
          &formats.lineFormats(),
          &plan.project().getMapHandler(),
          &plan.project().getObjectContainerHandler(),
          &plan.chart().getLayerHandler(),
          &plan.chart().getTableHandler(),
          &plan.chart().getLinkAppearanceHandler()};
}

// Each value tells its slot, so that two keys cannot be confused.
std::vector<Key> fillEveryEmptyKey(RyAttribute& element) {
  // Slot 5, for example, gets "5", or "RGB(1,2,5)" if it is a color. Keys that already have a text
  // keep it, since their defaults are valid values. The ID and keys that aren't both read and
  // written are left out, as they couldn't be compared after reading.
  std::vector<Key> filled;
  for (const Key& key : element.getKeyTable().keys()) {
    if (key.name.empty() || key.slot == kIdSlot || key.storage != Key::readAndWritten ||
        !element.getString(key.slot).empty()) {
      continue;
    }
    const Text number = toText(key.slot);
    // A list gets its text in the first entry, other keys as a whole.
    element.replaceString(key.slot, key.kind == Key::color ? u"RGB(1,2," + number + u")" : number,
                          key.list ? 0 : kWholeSlot);
    filled.push_back(key);
  }
  return filled;
}

Text savedTextOf(RyAttribute& element, TextView section) {
  KlBAIniFile ini = KlBAIniFile::scratch();
  element.writeSettings(ini, section, true);
  return ini.getContents();
}

TEST(RoundTrip, EveryKindOfElementSurvivesCloningSavingAndItsPortableText) {
  ChartFixture plan;
  for (RyHandler* handler : handlersOfAppearance(plan)) {
    SCOPED_TRACE(toUtf8(handler->getSectionBaseName()));
    // The index after the last element, so the section doesn't collide with that of an existing
    // one.
    const Text section = handler->getElementSectionName(handler->size());

    // Reading completes some elements; from then on nothing may change.
    std::unique_ptr<RyAttribute> made = handler->newElementWithDefaults(u"Full");
    const std::vector<Key> filled = fillEveryEmptyKey(*made);
    KlBAIniFile first = KlBAIniFile::scratch(savedTextOf(*made, section));
    std::unique_ptr<RyAttribute> read = handler->readElement(first, section);
    ASSERT_TRUE(read);
    // Just the filled keys are compared here, because reading may add to the others.
    for (const Key& key : filled) {
      EXPECT_EQ(toUtf8(read->getString(key.slot)), toUtf8(made->getString(key.slot)))
          << toUtf8(key.name);
    }
    // The handler takes ownership, and the element as read, not as made, becomes the reference for
    // the rest.
    RyAttribute& original = handler->addElement(std::move(read));
    const std::string saved = toUtf8(savedTextOf(original, section));

    const std::unique_ptr<RyAttribute> clone = handler->cloneElement(original);
    EXPECT_TRUE(clone->isEqual(original));
    EXPECT_EQ(toUtf8(savedTextOf(*clone, section)), saved);

    // The text is fetched by name, so it has to be taken before the original goes. Deleting the
    // original leaves the name free for the import, and the clone stays behind for the comparison.
    const Text portable = getElementAsText(*handler, u"Full").text;
    handler->deleteElement(original);
    RyAttribute* imported = createElementFromText(*handler, portable).element;
    ASSERT_TRUE(imported);
    EXPECT_TRUE(imported->isEqual(*clone));
    EXPECT_EQ(toUtf8(savedTextOf(*imported, section)), saved);
    // Leaves the handler with the elements that it had before.
    handler->deleteElement(*imported);
  }
}

TEST(RoundTrip, ASavedConfigurationGivesTheSamePicture) {
  const std::vector<support::Task> tasks{{u"A", 1, 9, u"Plan", 40}, {u"B", 12, 12}};
  ChartFixture plan;
  plan.load(tasks, {{u"A", u"B"}});
  KlBAIniFile ini = KlBAIniFile::scratch();
  plan.project().dumpConfiguration(ini);

  // The second chart gets the saved text as its configuration but the same tasks and link, so a
  // difference in the picture can come from the configuration alone.
  const Text saved = ini.getContents();
  ChartFixture again(ChartFixture::Texts{.configuration = saved});
  again.load(tasks, {{u"A", u"B"}});
  EXPECT_TRUE(areSame(again.picture(), plan.picture()));
}

}  // namespace
}  // namespace app
