/*
 * Describes every print setting by one row of a table, and does all reading, writing, copying and
 * exchange with the page layout by walking through the rows. A row has functions that lead from a
 * key's text to a member of the settings and from there to an attribute of the layout, and back.
 * Small builders make the usual rows, and replace single functions where a key needs its own
 * rules. Each value carries a mark whether it is given, and most walks pass over those that
 * aren't. The order of the rows counts, since several keys can share one member.
 */
#include "app/settings/print/print_settings.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "app/base/texts/number_text.h"
#include "app/settings/client.h"
#include "app/settings/tools.h"
#include "wrapper/printing.h"

namespace app {
namespace {

using Settings = PrintSettings;
using Page = PageLayoutAttr;

struct Target {
  RyClient& client;
  GfPageLayout& layout;
};

// A row of the table: a key, and all that is known of it.
struct PrintKey {
  // Decides what happens to a value that nobody has given: whether it falls back to the built-in
  // one, is asked of the printer, or stays as it was.
  enum class Kind {
    page,
    sheet,   // the printer knows it where it isn't given
    option,  // of the dialogs: a missing key leaves what the user has chosen
  };
  // Limits only write(). A single change is stored whatever this says, so a key that is never
  // written with the others can still be set.
  enum class Written { always, byConfigurations, never };

  Text name;
  // Between the text behind the key and its member.
  std::function<void(Settings&, TextView)> read;
  std::function<Text(const Settings&)> write;
  std::function<bool(const Settings&)> isGiven;
  // Takes the mark that the value is given, and puts the built-in value in its place unless that
  // is to be kept.
  std::function<void(Settings&, bool keepValue)> forget;
  std::function<void(Settings&, const Settings& from)> copy;
  // Between the member and the page layout. The dialogs alone know the others.
  std::function<void(const Settings&, const Target&)> apply = {};
  std::function<void(Settings&, const Target&)> take = {};

  Kind kind = Kind::page;
  Written written = Written::always;
  // Such rows are applied in a round of their own before the others.
  bool isFirst = false;       // margins count from where this printer starts on this paper
  // Without this, a change of the member would be stored under both keys.
  bool isSecondName = false;  // of a member that is set by its other key
  Text ifMissing = {};        // what a configuration without the key says
  Text replaces = {};         // a key that goes when this one is set

  // This and the following ones change a temporary row and hand it on. The result is a reference
  // to that temporary, so it has to be used up in the same expression.
  PrintKey&& orElse(Text text) && { return ifMissing = std::move(text), std::move(*this); }
  PrintKey&& ofDevice() && { return isFirst = true, std::move(*this); }
  PrintKey&& secondName() && { return isSecondName = true, std::move(*this); }
  PrintKey&& onlyInConfigurations() && {
    return written = Written::byConfigurations, std::move(*this);
  }
  // Anything else counts as missing.
  PrintKey&& positive() && {
    // The reading function that the row had so far is kept within the new one. For "0" or "abc" it
    // isn't called, and the member stays as forgetting has left it.
    read = [plain = std::move(read)](Settings& to, TextView text) {
      if (toInt(text) > 0) plain(to, text);
    };
    return std::move(*this);
  }
};
using Kind = PrintKey::Kind;
using Written = PrintKey::Written;

// Texts

Text flagText(bool flag) { return flag ? u"1" : u"0"; }

template <class Value>
Text textOf(const Value& value) {
  if constexpr (std::same_as<Value, Text>) {
    return value;
  } else if constexpr (std::same_as<Value, double>) {
    return KlBATool::convertDToA(value);
  } else {
    // Flags and enumerations are written as their numbers.
    return toText(static_cast<int>(value));
  }
}

template <class Value>
Value valueOf(TextView text) {
  if constexpr (std::same_as<Value, Text>) {
    return Text(text);
  } else if constexpr (std::same_as<Value, double>) {
    return toDouble(text);
  } else if constexpr (std::same_as<Value, bool>) {
    return toInt(text) != 0;
  } else {
    // An enumeration takes any number, also one for which it has no name.
    return Value{toInt(text)};
  }
}

// Kinds of rows. `member` is a pointer to a member, or a function that leads to one.

template <class Member>
PrintKey row(Text name, Member member) {
  using Value = decltype(std::invoke(member, std::declval<Settings&>()).value);
  return {
      .name = std::move(name),
      .read =
          [=](Settings& to, TextView text) {
            // Whatever is read counts as given, even if it equals the built-in value.
            std::invoke(member, to) = {valueOf<Value>(text), true};
          },
      .write = [=](const Settings& from) { return textOf(std::invoke(member, from).value); },
      .isGiven = [=](const Settings& of) { return std::invoke(member, of).isGiven; },
      .forget =
          [=](Settings& settings, bool keepValue) {
            // Default settings, made once for each type of member, are where the built-in values
            // come from.
            static const Settings builtIn;
            auto& setting = std::invoke(member, settings);
            if (!keepValue) setting = std::invoke(member, builtIn);
            setting.isGiven = false;
          },
      .copy = [=](Settings& to,
                  const Settings& from) { std::invoke(member, to) = std::invoke(member, from); }};
}

PrintKey option(Text name, auto member) {
  PrintKey key = row(std::move(name), member);
  key.kind = Kind::option;
  return key;
}

template <class Member, class Named>
PrintKey onPage(Text name, Member member, Page::Both<Named> attribute) {
  // Starts from a plain row, which knows the text only, and adds both ways between the member and
  // an attribute of the layout. The attribute's type may differ from the member's, so the value is
  // cast on both ways, except for texts on the way to the layout.
  PrintKey key = row(std::move(name), member);
  key.apply = [=](const Settings& from, const Target& to) {
    const auto& value = std::invoke(member, from).value;
    if constexpr (std::same_as<Named, Chars>) {
      to.layout.set(attribute, value);
    } else {
      to.layout.set(attribute, static_cast<Named>(value));
    }
  };
  key.take = [=](Settings& to, const Target& from) {
    auto& setting = std::invoke(member, to);
    using Value = std::remove_cvref_t<decltype(setting.value)>;
    // What the layout tells always counts as given afterwards, so it is written with its value.
    setting = {static_cast<Value>(from.layout.get(attribute)), true};
  };
  return key;
}

// Two keys tell one member: each whether it has this value. Without `off`, a "0" leaves it alone.
template <class Value>
PrintKey choice(Text name, PrintSetting<Value> Settings::*member, Page::Both<Value> attribute,
                Value on, std::optional<std::type_identity_t<Value>> off) {
  PrintKey key = onPage(std::move(name), member, attribute);
  key.read = [=](Settings& to, TextView text) {
    // With "FitToPage=0" and "CombinedFitToPage=1", the first key sets the plain zoom and the
    // second one replaces it. With "1" and "0", the second key has no value for "0" and leaves
    // fitToPages in place.
    if (const auto value = toInt(text) != 0 ? on : off) to.*member = {*value, true};
  };
  // Each of the keys tells only whether its own value is the present one, so a third value is "0"
  // here.
  key.write = [=](const Settings& from) { return flagText((from.*member).value == on); };
  return key;
}

// Lengths and zoom

constexpr int kPerUnit = 1000;
// The layout's number for a length or zoom that isn't set. It must not be sent as a real value.
constexpr int kUnset = INT_MAX;
constexpr int kWidest = INT_MAX / 4;  // the engine adds them up

// Rounds and limits while the number is still a double, since casting one that is too large for an
// int would be undefined. 2.54 becomes 2540.
int thousandthsOf(double number, int least, int most) {
  return static_cast<int>(std::clamp<double>(std::round(number * kPerUnit), least, most));
}

PrintSetting<double> ofThousandths(int number) {
  return {number / double{kPerUnit}, number != kUnset};
}

PrintKey zoom() {
  constexpr int kSmallest = 10;
  PrintKey key = row(u"ZoomFactor", &Settings::zoom);
  key.read = [](Settings& to, TextView text) {
    // Zero, negative numbers and texts that are no number leave the zoom as not given.
    if (const double percent = toDouble(text); percent > 0) to.zoom = {percent, true};
  };
  key.write = [](const Settings& from) {
    // A host that integrates the printing gets whole percents, cut off and not rounded: 75.5 is
    // "75" there.
    return from.integrationMode ? toText(int64_t(from.zoom)) : textOf(from.zoom.value);
  };
  key.apply = [](const Settings& from, const Target& to) {
    // The layout takes thousandths of a percent, so 75.5 is sent as 75500. The upper limit stays
    // one below the number for an unset zoom, or a huge one would come back as missing.
    to.layout.set(Page::zoom, thousandthsOf(from.zoom, kSmallest, kUnset - 1));
  };
  key.take = [](Settings& to, const Target& from) {
    to.zoom = ofThousandths(from.layout.get(Page::zoom));
  };
  return key;
}

// A host that integrates the printing gets margins back as it gives them.
PrintKey margin(Text side, PrintSetting<double> Settings::*member, Page::Both<int> attribute,
                Page::Both<int> forHost) {
  PrintKey key = row(u"Absolute" + side, member);
  key.kind = Kind::sheet;
  // The margin from the edge of the sheet and the one from the printable area exclude each other,
  // so storing either deletes the other key.
  key.replaces = side;
  key.apply = [=](const Settings& from, const Target& to) {
    // Negative margins are let through here, unlike those of the printable area.
    to.layout.set(attribute, thousandthsOf(from.*member, -kWidest, kWidest));
  };
  key.take = [=](Settings& to, const Target& from) {
    // The member's meaning depends on the mode: with integration it holds the distance from the
    // printable area, though its key says otherwise. An unset attribute leaves it as not given.
    to.*member = ofThousandths(from.layout.get(to.integrationMode ? forHost : attribute));
  };
  return key;
}

// Whole centimetres as such, as long as they can be told from thousandths.
int marginOfThousandths(int thousandths) {
  // One number holds both units, and 100 is the border between them. 2000 becomes 2, but 2500
  // stays 2500, and so does 100000, since 100 would no longer be read as centimetres.
  const bool isWhole = thousandths % kPerUnit == 0 && thousandths / kPerUnit < 100;
  if (isWhole) return std::max(thousandths / kPerUnit, 0);
  // From 1 to 99 thousandths would be taken for whole centimetres, so they become 0, as negative
  // ones do.
  return thousandths < 100 ? 0 : thousandths;
}

// The counterpart of margin() for the printable area. Its member has centimetres below 100 and
// thousandths from there on, and every function of the row has to make that distinction.
PrintKey printableMargin(Text side, PrintSetting<int> Settings::*member,
                         Page::Both<int> attribute) {
  PrintKey key = row(side, member);
  key.kind = Kind::sheet;
  key.replaces = u"Absolute" + side;
  key.written = Written::never;
  key.read = [=](Settings& to, TextView text) {
    // The text is in centimetres: "2" is first 2000 and then kept as 2, while "2.5" is kept as
    // 2500.
    to.*member = {marginOfThousandths(thousandthsOf(toDouble(text), 0, kUnset)), true};
  };
  key.write = [=](const Settings& from) {
    const int number = from.*member;
    // The way back to centimetres: 2 is written as it is, and 2500 is divided again.
    return number < 100 ? toText(number) : toText(number / double{kPerUnit}, 1);
  };
  key.apply = [=](const Settings& from, const Target& to) {
    const int number = from.*member;
    // The layout wants thousandths in either case: 2 is sent as 2000, and 2500 unchanged.
    to.layout.set(attribute, std::min(number < 100 ? number * kPerUnit : number, kWidest));
  };
  key.take = [=](Settings& to, const Target& from) {
    to.*member = {marginOfThousandths(from.layout.get(attribute)), true};
  };
  return key;
}

// Other kinds

PrintKey orientation() {
  constexpr int kPortrait = 1;
  constexpr int kLandscape = 2;
  PrintKey key = row(u"Orientation", &Settings::isLandscape).ofDevice();
  key.kind = Kind::sheet;
  const auto numberOf = [](const Settings& of) { return of.isLandscape ? kLandscape : kPortrait; };
  key.read = [](Settings& to, TextView text) {
    // Any number but 2 means portrait.
    to.isLandscape = {toInt(text) == kLandscape, true};
  };
  key.write = [=](const Settings& from) { return toText(numberOf(from)); };
  key.apply = [=](const Settings& from, const Target& to) {
    to.layout.set(Page::deviceOrientation, numberOf(from));
  };
  key.take = [](Settings& to, const Target& from) {
    to.isLandscape = {from.layout.get(Page::deviceOrientation) == kLandscape, true};
  };
  return key;
}

PrintKey colors() {
  PrintKey key = row(u"ColorMode", &Settings::colors);
  // The layout only distinguishes colored from not colored, so there is no way back: grey and
  // black-and-white could not be told apart. Whoever takes settings from a layout has to keep this
  // member.
  key.apply = [](const Settings& from, const Target& to) {
    const Settings::Colors colors = from.colors;
    to.layout.set(Page::colored,
                  colors != Settings::Colors::grey && colors != Settings::Colors::blackAndWhite);
  };
  return key;
}

// The number of the columns and their list are one attribute.
PrintKey columns(Text name, auto member) {
  PrintKey key = row(std::move(name), member);
  // Both rows send the number and the list together, and both take them together. If only one of
  // the keys is given, the other member goes along with the value that it has.
  key.apply = [](const Settings& from, const Target& to) {
    to.layout.setWithText(Page::tableColumns, from.tableColumns.value, from.columnList.value);
  };
  key.take = [](Settings& to, const Target& from) {
    const WithText<int> columns = from.layout.getWithText(Page::tableColumns);
    to.tableColumns = {columns.value, true};
    to.columnList = {columns.text, true};
  };
  return key;
}

// What is no date for the engine sets no limit.
PrintKey timeLimit(Text name, PrintSetting<Text> Settings::*member,
                   Page::Both<uint32_t> attribute) {
  PrintKey key = row(std::move(name), member);
  key.apply = [=](const Settings& from, const Target& to) {
    const double date = RyTool::convertYcTimeStringToDATE((from.*member).value).value_or(0);
    to.layout.set(attribute, to.client.DATE2Seconds(date));
  };
  key.take = [=](Settings& to, const Target& from) {
    const uint32_t seconds = from.layout.get(attribute);
    // No limit comes back as an empty text, which reading later treats like a missing key.
    to.*member = {seconds == 0
                      ? Text()
                      : RyTool::convertDATEToYcTimeString(from.client.seconds2DATE(seconds)),
                  true};
  };
  return key;
}

PrintKey previewZoom() {
  PrintKey key = option(u"PreviewZoomFactor", &Settings::previewZoomFactor);
  key.read = [](Settings& to, TextView text) {
    constexpr int kGreatest = 1000;
    const int percent = toInt(text);
    // Beyond 1 to 1000 the factor becomes 0, but still counts as given: "1500" is stored as 0.
    to.previewZoomFactor = {percent > 0 && percent <= kGreatest ? percent : 0, true};
  };
  return key;
}

// The table

using PrintKeys = std::vector<PrintKey>;

PrintKeys keysOfThePage() {
  using S = Settings;
  // Where keys share a member or replace each other, their order here decides: "CombinedFitToPage"
  // has to follow "FitToPage", whose "0" would otherwise undo it, and "RepeatTable" follows
  // "Paging".
  return {
      zoom(),
      onPage(u"HeightPages", &S::pagesDown, Page::maxPagesDown).positive(),
      onPage(u"WidthPages", &S::pagesAcross, Page::maxPagesAcross).positive(),
      onPage(u"Alignment", &S::alignment, Page::alignment).positive(),
      printableMargin(u"LeftMargin", &S::printableLeftMargin, Page::printableLeftMargin),
      printableMargin(u"TopMargin", &S::printableTopMargin, Page::printableTopMargin),
      printableMargin(u"RightMargin", &S::printableRightMargin, Page::printableRightMargin),
      printableMargin(u"BottomMargin", &S::printableBottomMargin, Page::printableBottomMargin),
      margin(u"LeftMargin", &S::leftMargin, Page::margin[0], Page::printableLeftMargin),
      margin(u"TopMargin", &S::topMargin, Page::margin[1], Page::printableTopMargin),
      margin(u"RightMargin", &S::rightMargin, Page::margin[2], Page::printableRightMargin),
      margin(u"BottomMargin", &S::bottomMargin, Page::margin[3], Page::printableBottomMargin),
      choice(u"FitToPage", &S::scaling, Page::scaling, Scaling::fitToPages, Scaling::zoom),
      onPage(u"CuttingMarks", &S::cropMarks, Page::cropMarks),
      onPage(u"Paging", &S::repeat, Page::repeat).secondName(),
      onPage(u"RepeatTimeScale", &S::repeatsTimeScale, Page::repeatsTimeScale),
      choice(u"RepeatTable", &S::repeat, Page::repeat, PageRepeat::edges, PageRepeat::nothing)
          .orElse(u"0"),
      onPage(u"PageNums", &S::showsPageNumbers, Page::showsPageNumbers),
      onPage(u"PrintDate", &S::showsDate, Page::showsDate),
      onPage(u"PageDescription", &S::showsDescription, Page::showsDescription),
      onPage(u"PageDescriptionString", &S::description, Page::description),
      onPage(u"PageFrame", &S::frame, Page::frame).orElse(u"1"),
      columns(u"Table", &S::tableColumns),
      columns(u"TableColumnRange", &S::columnList),
      onPage(u"Diagram", &S::printsDiagram, Page::printsDiagram),
      onPage(u"AdjustTimescale", &S::fitsTimeScale, Page::fitsTimeScale),
      orientation(),
      onPage(u"PaperSize", &S::paperSize, Page::paperSize).ofDevice(),
      onPage(u"PrinterName", &S::printerName, Page::printerName).ofDevice(),
      onPage(u"DocumentName", &S::documentName, Page::documentName),
      onPage(u"PrintPageNumberMode", &S::numbering, Page::numbering),
      choice(u"CombinedFitToPage", &S::scaling, Page::scaling, Scaling::zoomWithHorizontalFit, {}),
      onPage(u"FoldingMarks", &S::foldingMarks, Page::foldingMarks),
  };
}

// Makes four rows for each text on the page, with the place at the end of the key: "FooterText2R",
// "FooterTextFontName2R" and so on.
PrintKeys keysOfPageTexts() {
  PrintKeys keys;
  const auto add = [&](Text start, Text place, auto text, auto font, auto style, auto size,
                       auto member) {
    using PageText = Settings::PageText;
    const auto of = [=](auto part) {
      // Leads to one part of a text. It is generic, since a row calls it with constant settings
      // for writing and with changeable ones for reading.
      return [=](auto& settings) -> auto& { return std::invoke(member, settings).*part; };
    };
    keys.push_back(onPage(start + place, of(&PageText::text), text));
    keys.push_back(onPage(start + u"FontName" + place, of(&PageText::fontName), font));
    keys.push_back(onPage(start + u"FontBody" + place, of(&PageText::fontStyle), style));
    keys.push_back(onPage(start + u"FontSize" + place, of(&PageText::fontSize), size));
  };
  add(u"HeaderText", u"1C", Page::titleText, Page::titleFontName, Page::titleFontStyle,
      Page::titleFontSize, &Settings::title);
  // The places are in the order of the footers' indexes, from 0 for "1L" to 5 for "2R". The index
  // is captured by value, as the rows outlive the loop.
  for (int at = 0; const char16_t* place : {u"1L", u"1C", u"1R", u"2L", u"2C", u"2R"}) {
    add(
        u"FooterText", place, Page::footerText[at], Page::footerFontName[at],
        Page::footerFontStyle[at],
        Page::footerFontSize[at], [at](auto& settings) -> auto& { return settings.footers[at]; });
    ++at;
  }
  return keys;
}

PrintKeys keysOfPagesAndDialogs() {
  using S = Settings;
  // Of the keys without an attribute of the layout, an option keeps its value when a configuration
  // lacks the key, while a plain row falls back to the built-in one. An option with a text for the
  // missing key is set to that: without "StartUpWithSinglePage" it is off again.
  return {
      onPage(u"SolveOverlaps", &S::repacksRows, Page::repacksRows),
      option(u"StartUpWithSinglePage", &S::startsWithSinglePage).orElse(u"0"),
      option(u"UsePrintDlgExFunction", &S::usesExtendedPrintDialog).orElse(u"0"),
      onPage(u"FillPages", &S::padsPages, Page::padsPages).orElse(u"1"),
      option(u"SuppressEmptyPagesOption", &S::showsSuppressEmptyPages),
      previewZoom(),
      option(u"DragRectCompatibility", &S::dragRectCompatibility),
      row(u"ShowAdjustTimeScale", &S::showsAdjustTimeScale),
      row(u"ShowTableColumnRange", &S::showsTableColumnRange),
      row(u"ShowDIN824FoldingMarks", &S::showsFoldingMarks),
      row(u"ShowPreviewZoomFactor", &S::showsPreviewZoomFactor),
      option(u"ShowMarginsInInches", &S::showsMarginsInInches).orElse(u"0"),
      timeLimit(u"TimeColumnStartDate", &S::startTime, Page::startTime),
      timeLimit(u"TimeColumnEndDate", &S::endTime, Page::endTime),
      option(u"DateTimePickerFormat", &S::dateTimePickerFormat),
      row(u"ShowTimeColumnStartEnd", &S::showsTimeColumnStartEnd),
      onPage(u"AdoptTableWidthOfView", &S::adoptsTableWidth, Page::adoptsTableWidth),
      row(u"ShowAdoptTableWidthOfView", &S::showsAdoptTableWidth),
      option(u"DirectPrintingFromPagePreviewDialog", &S::printsDirectlyFromPreview),
      option(u"ShowAbortDialogOnDirectPrint", &S::showsAbortDialog),
      colors().orElse(u"6").onlyInConfigurations(),
      row(u"MultiChart", &S::multiChart).orElse(u"0").onlyInConfigurations(),
      row(u"ShowAllBorderBoxesOnMultiChart", &S::showsAllBorderBoxes)
          .orElse(u"0")
          .onlyInConfigurations(),
  };
}

// In the order of writing. Of two keys for one member the later one wins.
const PrintKeys& printKeys() {
  // Built at the first use and then shared by all settings. The table is never deleted, so it can
  // still be used while static objects are destroyed.
  static const PrintKeys& all = [] {
    auto& keys = *new PrintKeys;
    for (const auto& part : {keysOfThePage(), keysOfPageTexts(), keysOfPagesAndDialogs()}) {
      keys.insert(keys.end(), part.begin(), part.end());
    }
    // Without the wrapper the lambda would return a copy of the table.
    return std::ref(keys);
  }();
  return all;
}

}  // namespace

void PrintSettings::read(const std::function<Text(TextView key)>& textOf, Source source) {
  // Everything is forgotten before anything is read. In a single loop, "FitToPage=1" would be lost
  // again when the row of "CombinedFitToPage" forgets the member that both share.
  for (const PrintKey& key : printKeys()) {
    const bool isOfDialogs = !key.apply;
    // A host's lines need not name what only the dialogs know, so those members keep their values
    // and merely lose their mark.
    key.forget(*this, key.kind == Kind::option || (isOfDialogs && source == Source::host));
  }
  for (const PrintKey& key : printKeys()) {
    Text text = textOf(key.name);
    // The substitutes hold for configurations only. For a host, a missing key means that the
    // layout keeps its default.
    if (text.empty() && source == Source::configuration) text = key.ifMissing;
    if (!text.empty()) key.read(*this, text);
  }
  // Older configurations count the columns; the dialogs only know their list.
  if (source == Source::configuration && tableColumns > 0) {
    // "Table=4" becomes the list "1-4", also in place of a list that was read before.
    columnList = {u"1-" + toText(tableColumns), true};
    tableColumns.value = kListedColumns;
  }
}

std::vector<std::pair<Text, Text>> PrintSettings::write(Source target) const {
  std::vector<std::pair<Text, Text>> texts;
  for (const PrintKey& key : printKeys()) {
    const bool isWritten =
        key.written == Written::always ||
        (key.written == Written::byConfigurations && target == Source::configuration);
    // Keys that aren't given are written too, with an empty text, which counts as missing when it
    // is read.
    if (isWritten) texts.emplace_back(key.name, key.isGiven(*this) ? key.write(*this) : Text());
  }
  return texts;
}

// The key that wins over another one comes first.
std::vector<std::pair<Text, std::optional<Text>>> PrintSettings::changes() const {
  std::vector<std::pair<Text, std::optional<Text>>> changes;
  for (const PrintKey& key : printKeys()) {
    if (key.isSecondName || !key.isGiven(*this)) continue;
    // Both go to the front, the key itself last, so it stands before the one to be deleted: a left
    // margin gives "AbsoluteLeftMargin" with its value, then "LeftMargin" without one.
    if (!key.replaces.empty()) changes.emplace(changes.begin(), key.replaces, std::nullopt);
    changes.emplace(changes.begin(), key.name, key.write(*this));
  }
  return changes;
}

void PrintSettings::takeFrom(const PrintSettings& given) {
  for (const PrintKey& key : printKeys()) {
    // The mark is copied along with the value; members that the other settings don't give stay as
    // they are.
    if (key.isGiven(given)) key.copy(*this, given);
  }
}

void PrintSettings::applyTo(RyClient& client, GfPageLayout& layout) const {
  // Printer, paper and orientation go first, because the margins applied in the second round are
  // measured on that sheet. Values that aren't given aren't sent, so the layout keeps its own.
  for (const bool ofDevice : {true, false}) {
    for (const PrintKey& key : printKeys()) {
      if (key.apply && key.isFirst == ofDevice && key.isGiven(*this))
        key.apply(*this, {client, layout});
    }
  }
}

void PrintSettings::takeFrom(RyClient& client, GfPageLayout& layout) {
  layout.get(Page::deviceContext);  // the printer fills in the paper that was left to it
  for (const PrintKey& key : printKeys()) {
    // Rows without this function, such as the options of the dialogs and the colors, keep what the
    // settings had.
    if (key.take) key.take(*this, {client, layout});
  }
}

void PrintSettings::completeFrom(RyClient& client, GfPageLayout& layout) {
  // Asked only for its effect, as above: the margins and the orientation read next should be those
  // of the printer's actual paper.
  layout.get(Page::deviceContext);
  for (const PrintKey& key : printKeys()) {
    // Given values are never overwritten here. Those that are filled in count as given from now
    // on, unless the layout has no value for them either.
    if (key.kind == Kind::sheet && !key.isGiven(*this)) key.take(*this, {client, layout});
  }
}

}  // namespace app
