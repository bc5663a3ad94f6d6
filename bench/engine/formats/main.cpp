// How the work of formats grows.

#include <cstdio>
#include <deque>
#include <memory>

#include "bench/allocations.h"
#include "bench/growth.h"
#include "engine/core/command_system.h"
#include "engine/core/data/data_record.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format_user.h"
#include "engine/formats/table_format.h"
#include "support/recording_painter.h"
#include "support/table_chart.h"

namespace {

using namespace engine;

// Takes what it is given and draws nothing, so that the formats alone are measured.
class IdlePainter : public support::RecordingPainter {
 public:
  explicit IdlePainter(KlSystem* system) : RecordingPainter(system) {}

  // Answers the whole rectangle it was given, as if the text filled it.
  RectWd drawTextInRectWd(std::u16string_view, const RectWd& rect, const TextOptions&) override {
    return rect;
  }
  void drawLineDv(PointDv, PointDv, unsigned) override {}
  void drawFillSimpleRectDv(const RectDv&, uint32_t) override {}
};

struct User : FormatUser {
  // followFormat() comes in the body because the overrides below answer from format and record,
  // which are set by then.
  User(YcFormat* shared, const DataRecord& data) : format(shared), record(data) { followFormat(); }

  YcFormat* currentFormat() const override { return format.get(); }
  const DataRecord* shownRecord() const override { return &record; }
  YcGraphObject* drawnObject() const override { return nullptr; }
  // From here on currentFormat() answers the instance instead of the shared format.
  void takeInstance(YcFormat& instance) override { format = &instance; }

  Ref<YcFormat> format;
  DataRecord record;
};

// Splits the entries at semicolons and puts them into slot 0, where sharing() later finds the
// container to change it.
DataRecord recordOf(KlSystem* system, std::u16string_view entries) {
  const auto container = make<YcStoredDC>(system);
  container->setAllEntries(u';', entries);
  DataRecord record;
  record.set(0, container.get());
  return record;
}

// Its fields show the entries of a record in turn.
Ref<YcFormat> textsOf(KlSystem* system, std::u16string_view definition, CutMode mode) {
  const auto format = make<YcTableFormat>(system);
  format->setLayoutDef(definition);
  int entry = 0;
  for (YcFmtLeaf* const leaf : format->getFieldList()) {
    // Fields are numbered in the order of the list, so the first shows entry 0, the second entry
    // 1, and so on.
    asText(leaf)->dataField = entry++;
    asText(leaf)->fieldWidth = 3000;
    asText(leaf)->cutMode = mode;
  }
  // The attributes above are written straight into the fields, so the layout has to be asked for
  // after the last of them.
  format->requestRelayout();
  return format;
}

void drawing(KlSystem* system) {
  Local<IdlePainter> painter(system);
  const YcHilite& hilite = YcHilite::getDefaultHilite(system);
  const DataRecord record = recordOf(system, u"17;Pour the foundations;12 days;Smith;east wing");
  // The same row is drawn by both ways of handling texts that are too long, and the printed titles
  // say which one it was.
  for (const bool screen : {true, false}) {
    painter.actsAsScreen = screen;
    const auto row = textsOf(system, u"$0//$1//$2//$3//$4", CutMode::trimCharacters);
    const auto drawRows = [&](int rows) {
      for (int i = 0; i < rows; ++i) row->draw({painter, {0, 400 * i}, hilite, &record});
    };
    bench::growth(screen ? "table rows, texts left to the painter" : "table rows, texts cut here",
                  10'000, [&](int rows) { return [&, rows] { drawRows(rows); }; });
    // Counted after the timed drawings, so what the format allocates once at its first drawing is
    // no longer in the number. The difference covers exactly one row.
    const std::size_t before = bench::allocations;
    drawRows(1);
    std::printf("  allocations for one row: %zu\n", bench::allocations - before);
  }

  const auto note = textsOf(system, u"$0", CutMode::wrapWords);
  asText(note->getLeaf(u"0"))->setLineCount(2);
  note->requestRelayout();
  // A text a hundred times as long still fills just two lines, which shows whether the breaking
  // reads beyond what it can place.
  for (const int length : {1000, 100'000}) {
    bench::growth("characters broken into two lines", length, [&](int n) {
      // Repeats a word of five characters until there are at least n: 1000 characters are 200
      // words. This and the record are made before the timed drawing.
      std::u16string text;
      while (std::ssize(text) < n) text += u"word ";
      return [&, data = recordOf(system, text)] { note->draw({painter, {}, hilite, &data}); };
    });
  }
}

void sharing(KlSystem* system) {
  const auto withUsers = [system](int count) {
    const auto format = textsOf(system, u"$0", CutMode::wrapWords);
    asText(format->getLeaf(u"0"))->setMaxLineCount(3);
    // A deque doesn't move its elements when more are added at the end, so each user keeps the
    // address it had when it began to follow the format.
    auto users = std::make_shared<std::deque<User>>();
    for (int i = 0; i < count; ++i) {
      // Texts of one, two and three lines take turns, all within the limit of three, so the users
      // need instances of different heights.
      users->emplace_back(format.get(),
                          recordOf(system, std::array{u"a", u"a\nb", u"a\nb\nc"}[i % 3]));
    }
    return std::pair(format, users);
  };
  bench::growth("users of a changed flexible format", 4000,
                [&](int n) { return [all = withUsers(n)] { all.first->requestRelayout(); }; });
  constexpr int changes = 1000;
  const auto changeOneRecord = [&](int n) {
    return [all = withUsers(n)] {
      // Writes to the container of the first user alone; the others are there to show whether
      // their number matters.
      auto* const container = static_cast<YcStoredDC*>(all.second->front().record.at(0));
      // The first user starts with one line, so each write changes the text and its number of
      // lines. The last one restores the single line for the next run.
      for (int i = 0; i < changes; ++i) container->setStringValue(0, i % 2 ? u"a" : u"a\nb");
    };
  };
  bench::growth("one record changed, among so many users", 4000, changeOneRecord, 5, changes);

  const auto changeOneHighlight = [system](int n) {
    const auto lower = make<YcHilite>(system), upper = make<YcHilite>(system);
    // Every slot holds the same two highlights, so n uses share one combination, and the timed
    // part updates it from the lower one.
    std::vector<HiliteSlot> slots(n, lower.get());
    for (HiliteSlot& slot : slots) slot.add(*upper);
    return [lower, slots] {
      for (int i = 0; i < changes; ++i) lower->updateCombinations();
    };
  };
  bench::growth("one highlight changed, among so many uses", 4000, changeOneHighlight, 5, changes);
}

// Through the engine's interface: each row of the table needs another number of lines.
void instances() {
  using namespace support;
  bench::growth("instances that a field attribute reaches", 500, [](int n) {
    const auto table = std::make_shared<TableChart>(std::initializer_list<int>{3000});
    const auto format = table->newFormat(u"$0");
    // Grows by one break per row and is never cleared, so row 0 has one break and the last of 500
    // rows has 500. No two rows need the same height.
    std::u16string lines;
    for (int row = 0; row < n; ++row) table->addRow(format, {lines += u"\n"});
    // Raises the limit to the tallest row before the timing, so that the rows keep their different
    // heights. The colour set afterwards has to reach all their instances.
    format.field().set(FieldAttr::maxLineCount, n);
    return [table, format] { format.field().set(FieldAttr::fontColor, Color::red); };
  });
}

void parsing(KlSystem* system) {
  bench::growth("fields of a definition", 2000, [system](int n) {
    KlString definition;
    // For three fields this makes $0//$1//$2//. Text and format are both ready before the timed
    // call, which only reads the definition.
    for (int i = 0; i < n; ++i) definition.appendLong(i, "$%ld//");
    return [definition, format = make<YcNodeFormat>(system)] { format->setLayoutDef(definition); };
  });
}

}  // namespace

int main() {
  // Made first and released last, since the formats, records and painters of three groups are
  // built on it. The instances have a chart of their own and don't need it.
  const auto system = make<YcCmdSystem>();
  drawing(system.get());
  sharing(system.get());
  instances();
  parsing(system.get());
}
