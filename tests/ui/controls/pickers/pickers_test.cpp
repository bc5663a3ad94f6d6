/*
 * Drives the popups, dialogs and edit controls with which a user picks a colour, symbol, font,
 * table field or date, and checks what they hand back. Popups called directly get their keys by
 * keyDown(); elsewhere clicks and keys are queued on a Script and take effect in play() or while a
 * modal dialog runs. The later tests show an editor in a window over a LoggedField and compare the
 * log of calls which that field received. Time and colour values depend on the chart in
 * ChartFixture, so a change of its data can change expected values here.
 */
#include <gtest/gtest.h>

#include "app/data/data_table_handler.h"
#include "app/filters/filter_handler.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/font_data.h"
#include "platform/graphics/device_context.h"
#include "support/app/chart_fixture.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"
#include "ui/controls/pickers/color_picker.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/controls/pickers/edit_ctrl_parent.h"
#include "ui/controls/pickers/font_dialogs.h"
#include "ui/controls/pickers/symbol_picker.h"
#include "vocabulary/drawing.h"

namespace ui {
namespace {

struct Pickers : testing::Test {
  // Members are built in this order and destroyed in reverse, so the script and the owner window
  // are gone before the desktop they work on.
  support::ChartFixture plan;
  Desktop desktop;
  support::Script user{desktop};
  TopWindow owner;

  Pickers() {
    owner.setBounds({100, 100, 160, 28});
    desktop.open(owner);
  }
};

TEST_F(Pickers, TranslucentColoursAreOfferedOnlyWhereAskedFor) {
  app::RyClient& client = plan.holder.getGfClient();
  const int opaque = client.getColorIndex(0xFF123456u),
            translucent = client.getColorIndex(0x80123456u);
  RyColorPickerPopup popup(plan.holder);
  std::vector<int> answers;
  popup.onChoose = [&](int color) { answers.push_back(color); };
  popup.onCancel = [&] { answers.push_back(0); };
  // Opens the popup on a colour, sends the keys and ends with Enter; keys is taken by value so
  // that Enter can be appended. Each call is expected to add exactly one answer, which keeps the
  // five calls and the five answers in step.
  const auto choose = [&](int from, const ColorOffer& offer, std::vector<Key> keys) {
    popup.open(owner, owner.area(), from, offer);
    keys.push_back(Key::enter);
    for (const Key key : keys) popup.keyDown({.key = key});
  };
  // The translucent start colour is not on offer here, yet two steps up still lead to its opaque
  // counterpart.
  choose(translucent, {}, {Key::up, Key::up});
  choose(opaque, {.translucent = true}, {Key::right});
  // Enter on the colour that was set before gives 0, the value recorded by onCancel, so an
  // unchanged colour does not count as a choice. Red with Right and Left ends the same way, as it
  // comes back to where it began.
  choose(opaque, {}, {});
  choose(opaque, {.defaultText = u"None"}, {Key::right, Key::right});
  choose(vocabulary::Color::red, {}, {Key::right, Key::left});
  EXPECT_EQ(answers, (std::vector{opaque, translucent, 0, vocabulary::Color::none, 0}));
}

TEST_F(Pickers, TheTextOfASwatchCanBeRead) {
  // The ink is not passed in: the swatch has to pick white on the dark ground and black on the
  // light one.
  for (const auto& [ground, ink] : {std::pair{0xFF000080, 0xFFFFFFFF}, {0xFFE0E0E0, 0xFF000000}}) {
    platform::Bitmap picture(60, 60);
    platform::BitmapContext device(picture);
    paintColorSwatch(*device.graphics(), picture.bounds(), ground, u"H",
                     {platform::Font::make(u"Arial", 40)});
    // row(60) lies one past the last row and closes the range over all 3600 pixels. Pixels blended
    // at the edges of the letter do not equal the ink, hence a modest minimum instead of an exact
    // count.
    EXPECT_GT(std::count(picture.row(0), picture.row(60), ink), 50);
  }
}

TEST_F(Pickers, APortSymbolIsChosenOrSteppedTo) {
  constexpr int kArrow = 32, kDoubleArrow = 33, kFilledDoubleArrow = 56, kNoSymbol = 0;
  EXPECT_EQ(portSymbolAfter(PortSymbols::successor, kArrow, 1), kDoubleArrow);
  // Stepping yields no value when there is no symbol to start from or no further one in that
  // direction, so callers must test the result before using it.
  EXPECT_EQ(portSymbolAfter(PortSymbols::successor, kNoSymbol, 1), std::nullopt);
  EXPECT_EQ(portSymbolAfter(PortSymbols::predecessor, kArrow, 1), std::nullopt);

  RyPortSymbolPicker picker;
  int chosen = -1;
  picker.onChoose = [&](int code) { chosen = code; };
  // Opens on code 33; one step down reaches 56, so neighbours in the list need not have
  // neighbouring codes.
  picker.open(owner, {0, 0, 60, 0}, PortSymbols::successor, kDoubleArrow);
  picker.keyDown({.key = Key::down});
  // The popup was opened last and is therefore the last window of the desktop.
  support::writeGalleryPicture(*desktop.windows().back(), "port_symbols");
  picker.keyDown({.key = Key::space});
  EXPECT_EQ(chosen, kFilledDoubleArrow);
}

TEST_F(Pickers, FontsChangeOnlyByOk) {
  app::KlBAFontData font;
  font.setColor(0x80FF0000);
  // The queue serves two dialogs: the first run uses it up to Cancel, the second goes on with
  // Italic. That the body ends as Italic alone shows that the Bold of the cancelled run was
  // dropped.
  user.click(u"Bold").click(u"Cancel").click(u"Italic").click(u"OK");
  EXPECT_FALSE(KlBAFontDialog(font).run(desktop));
  EXPECT_EQ(font.getColor(), 0x80FF0000);
  EXPECT_TRUE(KlBAFontDialog(font).run(desktop));
  // OK makes the colour opaque, 0x80FF0000 becoming 0xFFFF0000, while Cancel has left the alpha as
  // it was.
  EXPECT_EQ(font.getColor(), 0xFFFF0000);
  EXPECT_EQ(font.getBody(), app::KlBAFontData::Italic);

  // Starts with no name, size or style. A bare OK therefore reports all three as changed, as the
  // dialog fills in a font such as Arial; the next run starts from that font and reports the style
  // alone.
  RyFontDialogCaller caller(desktop, {u"", 0, 0});
  user.click(u"Cancel").click(u"OK").click(u"Bold").click(u"OK");
  EXPECT_FALSE(caller.run());
  EXPECT_EQ(caller.run(), (RyFontDialogCaller::Changes{true, true, true}));
  EXPECT_EQ(caller.run(), (RyFontDialogCaller::Changes{.style = true}));
  EXPECT_EQ(caller.getFont().name, u"Arial");
  EXPECT_TRUE(fillLogFont(caller.getFont()).face->bold());
  EXPECT_EQ(fillLogFont({u"Arial", 11, 1}).size, 14);
}

TEST_F(Pickers, ListFieldsAsAsked) {
  using app::DataFieldType;
  const app::RyDataTableHandler& tables = plan.project().getDataTableHandler();
  // Each text is followed by a comma, so an empty entry shows as a leading comma, while an empty
  // string means that nothing is offered, as for the unknown table 77.
  const struct {
    FieldOffer offer;
    const char* texts;
  } cases[] = {
      {{.table = FieldOffer::kOfLinks, .sorted = true, .emptyEntry = true},
       ",Lag,Predecessor,Successor,Type,"},
      {{.onlyType = DataFieldType::integer, .brackets = true}, "[Duration],[Done],[Float],"},
      {{.table = 1, .exceptType = DataFieldType::string}, "Lag,"},
      {{.keys = FieldOffer::Keys::only}, "ID,"},
      {{.onlyType = DataFieldType::string, .keys = FieldOffer::Keys::never}, "Name,Code,Team,"},
      {{.table = 77}, ""},
  };
  for (const auto& c : cases) {
    std::string texts;
    for (const Choice<int>& choice : listFields(tables, c.offer))
      texts += app::toUtf8(choice.text) + ',';
    EXPECT_EQ(texts, c.texts);
  }
  // The pseudo fields have to stay in front even when the list is sorted.
  EXPECT_TRUE(
      listFields(tables, {.pseudoFields = true, .sorted = true}).at(0).text.starts_with(u" <"));
  EXPECT_EQ(listTables(tables).at(1).text, u"Relation");
  const auto& filters = plan.project().getFilterHandler().getElementList();
  // A filter is offered for the kind of table it belongs to: "Tasks" appears once for the main
  // data and not at all for relations.
  EXPECT_EQ(std::ranges::count(fillFilterComboBox(filters, app::TableKind::mainData), u"Tasks"), 1);
  EXPECT_EQ(std::ranges::count(fillFilterComboBox(filters, app::TableKind::relation), u"Tasks"), 0);

  int field = support::RelationField::successor;
  // The box is bound to the local variable, so the Down key changes field itself, here from
  // successor to type, with no callback in between.
  RyDataTableComboBox box(tables, value(field));
  box.fill({.table = FieldOffer::kOfLinks});
  owner.add(box);
  box.focus();
  user.key(Key::down).play();
  EXPECT_EQ(field, support::RelationField::type);
}

TEST_F(Pickers, DatesGoInAndOutInLayouts) {
  RyDateTimeCtrl date(plan.holder);
  // No layout has been set yet, so this text must follow the default one, including the semicolon
  // at its end.
  ASSERT_TRUE(date.setValueText(u"05.03.2027;14:07:09;"));
  // HH counts twelve hours where the layout also has TH, so 14:07 is shown as "02 p.m.". A
  // backslash keeps the next letter from being read as a part of the date.
  const std::pair<TextView, TextView> shown[] = {
      {u"DD.MM.YYYY;hh:mm:ss;", u"05.03.2027;14:07:09;"},
      {u"DDD DDMMMYY HH TH", u"Fri 05Mar27 02 p.m."},
      {u"TD, DD. TM YYYY", u"Friday, 05. March 2027"},
      {u"\\D hh:mm", u"D 14:07"},
  };
  for (const auto& [layout, text] : shown) {
    date.setDisplayLayout(layout);
    EXPECT_EQ(app::toUtf8(date.getDisplayText()), app::toUtf8(text));
  }
  // A refused text must leave the date alone; the checks below still build on 5 March.
  for (const TextView bad : {u"30.02.2027;00:00:00;", u"soon", u""})
    EXPECT_FALSE(date.setValueText(bad));
  // A layout with hours and minutes replaces just the time: "00:00" turns 5 March 14:07:09 into
  // the start of 5 March, which is seconds(5).
  date.setValueLayout(u"hh:mm");
  EXPECT_TRUE(date.setValueText(u"00:00"));
  EXPECT_EQ(date.getValueNumber(), plan.seconds(5));
  EXPECT_TRUE(date.setValueNumber(plan.seconds(9)));
  date.setValueLayout(u"YYYY-MM-DD");
  EXPECT_EQ(date.getValueText(), u"2027-03-09");
  // JJJJ and NN are accepted for year and minutes, and HH without TH runs to 24 hours, as 17:05
  // shows.
  date.setValueLayout(u"DD.MM.JJJJ HH:NN");
  EXPECT_TRUE(date.setValueText(u"01.04.2027 17:05"));
  EXPECT_EQ(date.getValueText(), u"01.04.2027 17:05");
  date.setValueLayout(u"YYYY-MM-DD");
  // Month 13 makes the minimum no date, so it reads back empty; the valid maximum is kept all the
  // same.
  date.setRangeText({u"2027-13-01", u"2027-06-30"});
  EXPECT_EQ(date.getRangeText().minimum, u"");
  EXPECT_EQ(date.getRangeText().maximum, u"2027-06-30");
}

TEST_F(Pickers, ADateIsTypedSteppedOrChosen) {
  using namespace std::chrono_literals;
  // All cases start at 31.01.2027 08:30. Typing "7" alone replaces the day, and a cleared field
  // gets its old date back, but text that is no date or is out of range stays as it was typed.
  // Stepping does not carry: day 31 goes up to 01 of the same month, and January goes up to
  // February with its day cut to 28.
  const struct {
    const char* what;
    TextView layout;
    std::function<void(RyDateTimeCtrl&)> act;
    TextView shown;
  } cases[] = {
      {"typed whole", u"DD.MM.YY hh:mm", [&](auto&) { user.type(u"1/4/2028 7:05"); },
       u"01.04.28 07:05"},
      {"typed in part", u"DD.MM.YY hh:mm", [&](auto&) { user.type(u"7"); }, u"07.01.27 08:30"},
      {"typed with a name", u"DD/MMM/YYYY", [&](auto&) { user.type(u"15/Mar/2027"); },
       u"15/Mar/2027"},
      {"cleared", u"DD.MM.YY", [&](auto&) { user.key(Key::remove); }, u"31.01.27"},
      {"no date", u"DD.MM.YY", [&](auto&) { user.type(u"31.02.27"); }, u"31.02.27"},
      {"beyond the range", u"DD.MM.YY", [&](auto&) { user.type(u"1.1.1960"); }, u"1.1.1960"},
      {"a day round its month", u"DD.MM.YY", [&](auto&) { user.key(Key::up); }, u"01.01.27"},
      {"a month with fewer days", u"MMM DD, YY", [&](auto&) { user.key(Key::up); }, u"Feb 28, 27"},
      {"a half of the day", u"HH:mm TH", [&](auto&) { user.key(Key::end).key(Key::down); },
       u"08:30 p.m."},
      {"the part that was clicked", u"DD.MM.YYYY",
       [&](auto& date) {
         // The point is handed over as a function and worked out when the click is played. Forty
         // pixels from the left edge is within the month, so Up leads from 31.01 to 28.02.
         user.clickAt([&] {
           return Point{date.boundsOnDesktop().x + 40, support::middleOf(date).y};
         });
         user.key(Key::up);
       },
       u"28.02.2027"},
      {"the calendar", u"DD.MM.YYYY",
       [&](auto&) { user.key(Key::f4).key(Key::pageDown).key(Key::home).key(Key::enter); },
       u"01.02.2027"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    RyDateTimeCtrl date(plan.holder);
    date.setDisplayLayout(c.layout);
    date.setDate(Day(2027y / 1 / 31) + 8h + 30min);
    owner.add(date);
    date.setBounds(owner.area());
    date.focus();
    c.act(date);
    user.play();
    // Several cases press no key that ends the input, so the typed text has to be taken in before
    // text() is compared.
    date.store();
    EXPECT_EQ(app::toUtf8(date.text()), app::toUtf8(c.shown));
  }
}

TEST_F(Pickers, TheCalendarHasTheWordsOfTheChart) {
  using namespace std::chrono_literals;
  // Names come from the chart's configuration in calendar order: index 2 is "mars", and the short
  // name of Tuesday is the first two letters of "mardi".
  support::ChartFixture french(
      u"[RibbonTextEntry]\nMonthNames=janvier,février,mars\nWeekDayNames=lundi,mardi,mercredi");
  RyDateTimeCtrl date(french.holder);
  date.setDate(Day(2027y / 3 / 1));
  owner.add(date);
  date.setBounds(owner.area());
  date.focus();
  // The checks run inside the script, between F4 and Escape, while the calendar is open.
  user.key(Key::f4).look([&] {
    const controls::CalendarWords& words = date.calendar().words;
    EXPECT_EQ(words.months[2], u"mars");
    EXPECT_EQ(words.shortNameOf(std::chrono::Tuesday), u"ma");
    EXPECT_EQ(words.firstOfWeek, std::chrono::Monday);
  });
  user.key(Key::escape).play();
}

TEST(DateRanges, FollowTheBaseYear) {
  // The range covers the hundred years from the base year: 1950 up to the last day of 2049,
  // written in the default layout.
  support::ChartFixture plan(u"[Settings]\nBaseYear=1950");
  const auto [minimum, maximum] = RyDateTimeCtrl(plan.holder).getRangeText();
  EXPECT_EQ(app::toUtf8(minimum + maximum), "01.01.1950;00:00:00;31.12.2049;00:00:00;");
}

// It refuses what ends in 13.
struct LoggedField : EditedField {
  Text text = u"2027-03-05";
  RyEditCtrlParent window;
  std::string log;

  Text getCurrentFieldText() const override { return text; }
  bool setCurrentFieldText(TextView written) override {
    log += '"' + app::toUtf8(written) + "\" ";
    if (written.ends_with(u"13")) return false;
    text = written;
    return true;
  }
  // The window stays open here, unlike in close().
  void changeEditField(bool backwards) override { log += backwards ? "previous" : "next"; }
  void close() override {
    log += "closed";
    window.hide();
  }
};

struct FieldKey {
  Key key;
  controls::Modifiers held = {};
};

TEST_F(Pickers, TheTextOfAFieldIsHandedToItsEditor) {
  // A changed text is written before the field is left, and an unchanged one is not written at
  // all. A refused "13" keeps the editor open, so Backspace can make it "1" and the second Enter
  // succeeds. With several lines, Shift+Enter starts a new line and plain Enter still finishes.
  const struct {
    int lines;
    TextView typed;
    std::vector<FieldKey> keys;
    const char* log;
  } cases[] = {
      {1, u"Roof", {{Key::enter}}, R"("Roof" closed)"},
      {1, u"Roof", {{Key::tab, {.shift = true}}}, R"("Roof" previous)"},
      {1, u"", {{Key::tab}}, "next"},
      {1, u"Roof", {{Key::escape}}, "closed"},
      {1, u"13", {{Key::enter}, {Key::backspace}, {Key::enter}}, R"("13" "1" closed)"},
      {3, u"Roof", {{Key::enter, {.shift = true}}, {Key::enter}}, "\"Roof\n\" closed"},
  };
  for (const auto& c : cases) {
    LoggedField field;
    field.window.show(desktop, {300, 300, 120, 12},
                      std::make_shared<RyEditCtrl>(field, EditOptions{.lines = c.lines}));
    if (!c.typed.empty()) user.type(c.typed);
    for (const auto& [key, held] : c.keys) user.key(key, held);
    user.play();
    EXPECT_EQ(field.log, c.log);
  }
}

TEST_F(Pickers, APressBesideAFieldWritesIt) {
  for (const auto& [typed, log] :
       {std::pair<TextView, const char*>{u"Roof", R"("Roof" closed)"}, {u"13", R"("13" )"}}) {
    LoggedField field;
    field.window.show(desktop, {300, 300, 120, 12}, std::make_shared<RyEditCtrl>(field));
    // The point lies outside the window, which covers 300 to 420 by 300 to 312. The press writes
    // the text and closes the field, unless the field refuses the text.
    user.type(typed).clickAt([] { return Point{600, 600}; });
    user.play();
    EXPECT_EQ(field.log, log);
  }
}

TEST_F(Pickers, TheNumberOfAFieldIsHandedOverAsItIsShown) {
  // The number is the shown value times 100. From 2.50 m, that is 250, two steps of 10 give 270
  // and so "2.70 m"; a typed 4 becomes 400 and one step down gives "3.90 m". Text that is no
  // number is not handed over and holds the field open, and after Escape nothing is written
  // whichever key follows.
  const struct {
    TextView typed;
    std::vector<Key> keys;
    const char* log;
  } cases[] = {
      {u"", {Key::up, Key::up, Key::enter}, R"("2.70 m" closed)"},
      {u"4", {Key::down, Key::tab}, R"("3.90 m" next)"},
      {u"", {Key::enter}, "closed"},
      {u"x", {Key::enter}, ""},
      {u"4", {Key::escape, Key::enter}, "closed"},
      {u"", {Key::up, Key::escape, Key::escape}, "closed"},
  };
  for (const auto& c : cases) {
    LoggedField field;
    field.text = u"2.50 m";
    field.window.show(desktop, {300, 300, 120, 12},
                      std::make_shared<RySpinCtrl>(field, KlBASpinControlInfo{.format = u"%.2f m",
                                                                              .factor = 100,
                                                                              .step = 10,
                                                                              .minimum = -1000,
                                                                              .maximum = 1000}));
    if (!c.typed.empty()) user.type(c.typed);
    for (const Key key : c.keys) user.key(key);
    user.play();
    EXPECT_EQ(field.log, c.log);
    // Ties the log to the window: it is open exactly when the log does not end in "closed".
    EXPECT_EQ(field.window.isOpen(), !field.log.ends_with("closed"));
  }
}

TEST_F(Pickers, TheDateOfAFieldIsHandedToItsEditor) {
  // The user sees DD.MM.YYYY but the field gets YYYY-MM-DD. "07" replaces the day of 5 March; day
  // 13 is refused, so both Enter and Tab try to write it and no "next" follows. Delete writes an
  // empty text and closes at once. In the calendar Down moves a week, from 5 to 12 March.
  const struct {
    TextView typed;
    std::vector<Key> keys;
    const char* log;
  } cases[] = {
      {u"07", {Key::enter}, R"("2027-03-07" closed)"},
      {u"07", {Key::tab}, R"("2027-03-07" next)"},
      {u"07", {Key::escape}, "closed"},
      {u"13", {Key::enter, Key::tab}, R"("2027-03-13" "2027-03-13" )"},
      {u"", {Key::remove}, R"("" closed)"},
      {u"", {Key::f4, Key::escape}, "closed"},
      {u"", {Key::f4, Key::down, Key::enter}, R"("2027-03-12" closed)"},
  };
  for (const auto& c : cases) {
    LoggedField field;
    auto date = std::make_shared<FieldDateCtrl>(plan.holder, field, u"YYYY-MM-DD");
    // Set before the control is moved into the window, as date is empty afterwards.
    date->setDisplayLayout(u"DD.MM.YYYY");
    field.window.show(desktop, {300, 300, 120, 12}, std::move(date));
    user.type(c.typed);
    for (const Key key : c.keys) user.key(key);
    user.play();
    EXPECT_EQ(field.log, c.log);
  }
}

}  // namespace
}  // namespace ui
