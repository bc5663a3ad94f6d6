/*
 * Draws the strip that names the ranks of a net chart and numbers their bands, and finds the
 * titles it shows. Each rank keeps one title per box, so several strips can name the same rank
 * differently. Titles are made beforehand by makeRankTitle, or made anew when the date format
 * changes; drawing only reads them. Loading also accepts older layouts, in which the strip itself
 * stored the ranks.
 */
#include "engine/raster/areas/rank_border_box.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/command_system.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/formats/format_system.h"
#include "engine/raster/bands/band.h"
#include "engine/scales/date_text.h"
#include "foundation/collections/sorted.h"
#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"
#include "foundation/time/time.h"

namespace engine {
namespace {

// Writes texts into one part of the strip, in the font and within the margins of a field.
class StripColumn {
 public:
  // `axis` is that of the ranks; the part lies at the start of the strip's width, or at its end.
  StripColumn(YcView& view, const YcFmtField* field, const RectWd& strip, Axis axis, Edge edge)
      : painter_(view.getPainter()), field_(field), axis_(axis) {
    if (!field_) return;
    // For a strip that is 1000 wide and a field of 300, the start edge gives 0 to 300 and the end
    // edge 700 to 1000.
    const Span whole = along(strip, across(axis));
    const int32_t width = along(field->size, across(axis));
    crosswise_ = edge == Edge::start ? Span{whole.from, whole.from + width}
                                     : Span{whole.to - width, whole.to};
    KlFont& font = field->getFont();
    font.adaptToCanvas(view.getCanvas());
    // The height is known only after the font is adapted to the canvas. Text that is not higher
    // than the minimum is left out altogether, by dropping the field.
    if (font.getHeightDv() <= YcFormatSystem::of(view.getSystem()).getMinTextHeight()) {
      field_ = nullptr;
    }
  }

  void write(const KlString& text, Span range, uint32_t alignment) const {
    if (!field_) return;
    painter_.setFont(&field_->getFont());
    painter_.drawTextLineInRectWd(text, narrowed(rectOf(axis_, range, crosswise_), field_->margins),
                                  alignment | textMiddle | textFitted);
  }

 private:
  KlPainter& painter_;
  const YcFmtField* field_;  // null: nothing is written
  Axis axis_;
  Span crosswise_;
};

// The long name wins; the short one is tried only when the format lacks the first. Null without a
// format or either field.
const YcFmtField* eitherField(const YcFormat* format, std::u16string_view name,
                              std::u16string_view shortName) {
  if (!format) return nullptr;
  const YcFmtField* const field = format->getField(name);
  return field ? field : format->getField(shortName);
}

KlString decimalText(int32_t number) {
  KlString text;
  text.appendLong(number);
  return text;
}

}  // namespace

YcLayoutRankBandElement::YcLayoutRankBandElement(KlObject* value, YcBand* band) : value_(value) {
  if (band) bands.emplace_back(band);
}

YcLayoutRankBandElement::~YcLayoutRankBandElement() noexcept = default;

// Boxes are compared by identity. The fallback is the title that was entered first, which need not
// be the latest.
KlString YcLayoutRankBandElement::getTitle(const YcBox& box) const {
  if (titles_.empty()) return {};
  const auto own = std::ranges::find_if(titles_, [&](const Title& one) { return one.box == &box; });
  return *(own == titles_.end() ? titles_.front() : *own).text;
}

// A box has at most one entry, which a second call overwrites. The time flag belongs to the rank
// and not to the entry, so each call decides it for all boxes.
void YcLayoutRankBandElement::setTitle(YcBox& box, const KlString& text, bool fromTime) {
  auto own = std::ranges::find_if(titles_, [&](const Title& one) { return one.box == &box; });
  if (own == titles_.end()) own = titles_.insert(own, {&box, nullptr});
  own->text = make<KlString>(text);
  timeTitle_ = fromTime;
}

void YcLayoutRankBandElement::dropTitle(const YcBox& box) {
  std::erase_if(titles_, [&](const Title& title) { return title.box == &box; });
}

void YcLayoutRankBandElement::fieldsWithin(Fields& fields, YcBox* oldBox) {
  fields.ref(value_);
  if (!fields.since(8, 11, 1997).absent()) {
    titleFields(fields, oldBox);
    fields.i32(timeTitle_);
  }
  // Bands travel through a collection. When loading, it starts empty and its elements are taken
  // over only after the whole archive is read; until then `bands` lacks them.
  Ref<KlSeqCltn> list = make<KlSortedCltn>();
  for (const Ref<YcBand>& band : fields.loading() ? decltype(bands)() : bands)
    list->add(band.get());
  fields.required(list);
  if (!fields.loading()) return;
  fields.archive().whenLoaded([this, list] {
    for (int i = 0; i < list->size(); ++i) {
      if (auto* const band = dynamic_cast<YcBand*>(list->at(i))) bands.emplace_back(band);
    }
  });
}

// Three layouts exist: a single text that belongs to the old box, then a list of boxes with plain
// strings, then a list with string objects. The dates decide which one is read, and their order
// must match the file.
void YcLayoutRankBandElement::titleFields(Fields& fields, YcBox* oldBox) {
  const auto oldText = [&] { return make<KlString>(fields.archive().readString()); };
  if (fields.since(28, 3, 2001).absent()) {
    titles_ = {{oldBox, oldText()}};
    return;
  }
  fields.elements(titles_, [&](Title& title) {
    fields.ref(title.box);
    if (fields.since(1, 1, 2004).absent()) title.text = oldText();
    fields.since(1, 1, 2004).required(title.text);
  });
}

YcLayoutRankBorderBox::YcLayoutRankBorderBox(KlSystem* system)
    : YcBox(system, BoxMode::rankBorder) {}

YcLayoutRankBorderBox::~YcLayoutRankBorderBox() noexcept = default;

// Titles

KlString YcLayoutRankBorderBox::textOfTime(Seconds time) const {
  return YcCmdSystem::of(getSystem()).timeText(time, titleDateFormat_.get());
}

// Rewrites only titles that came from a time, so that names given by the data or the client
// survive. Without a chart the format is just kept for later titles.
void YcLayoutRankBorderBox::setTitleDateFormat(KlDateFormat* format) {
  titleDateFormat_ = format;
  if (!getChart()) return;
  for (const Ref<YcLayoutRankBandElement>& rank : getChart()->getLayoutRanks()) {
    const auto* const time = dynamic_cast<const KlTime*>(rank->getValue());
    if (time && rank->hasTimeTitle()) rank->setTitle(*this, textOfTime(time->value()), true);
  }
  invalidate();
}

// A number first looks for its entry in the data of the first index; an empty entry counts as none
// and the client is asked next. No result means that the caller has to format the value itself.
std::optional<KlString> YcLayoutRankBorderBox::findGivenTitle(const KlObject& value) const {
  const auto* const text = dynamic_cast<const KlString*>(&value);
  const auto* const number = dynamic_cast<const KlInteger*>(&value);
  const auto* const time = dynamic_cast<const KlTime*>(&value);
  if (const YcDataContainer* const data = number ? bandObject().getDCAtIndex(0) : nullptr) {
    const std::u16string_view entry = data->getSubString(number->value());
    if (!entry.empty()) return entry;
  }
  const auto ask = YcChartSystem::of(getSystem()).callbacks.rankTitle;
  if (!ask || !getChart()) return {};
  char16_t title[256] = {};
  YcCmdSystem& client = YcCmdSystem::of(getSystem());
  // Marks the client as being asked for as long as the callback runs.
  const Restore asking(client.asksClient, true);
  // A time is passed as a number too, and a text as 0 plus its characters. Any answer but zero
  // refuses; an accepted but untouched buffer gives an empty title, not a missing one.
  const int32_t refused = ask(client.clientId(), getChart()->getHandle(), getHandle(),
                              number ? number->value()
                              : time ? time->value()
                                     : 0,
                              text ? text->getText() : nullptr, title);
  if (refused) return {};
  // Ends the text even if the client filled the whole buffer, so at most 255 characters count.
  title[std::size(title) - 1] = 0;
  return KlString(title);
}

void YcLayoutRankBorderBox::makeRankTitle(YcLayoutRankBandElement& rank) {
  const KlObject* const value = rank.getValue();
  // A rank without a value gets an empty title here and nobody is asked, because the empty string
  // still counts as given.
  if (const std::optional<KlString> given = value ? findGivenTitle(*value) : KlString()) {
    rank.setTitle(*this, *given, false);
  } else if (const auto* const number = dynamic_cast<const KlInteger*>(value)) {
    rank.setTitle(*this, decimalText(number->value()), false);
  } else if (const auto* const time = dynamic_cast<const KlTime*>(value)) {
    rank.setTitle(*this, textOfTime(time->value()), true);
  } else if (const auto* const text = dynamic_cast<const KlString*>(value)) {
    rank.setTitle(*this, *text, false);
  }
}

void YcLayoutRankBorderBox::drawInRaster(YcView& view, const RectWd& rect) {
  KlPainter& painter = view.getPainter();
  const SavedAttributes before = painter.saveAttributes();
  painter.setLineAttributes(bandObject().getHilite()->getLineStyle());
  painter.setFillAttributes(bandObject().getHilite()->getFillStyle());
  painter.drawRectWd(rect, allEdges);

  const YcBand* const first = bandObject().getFirstBand();
  if (!first) return;  // it lies in no chart: a phantom shows it
  const Axis axis = first->getOrientation();
  // Lines on or beyond the ends of the strip are skipped, and the others stop one unit short of
  // its long sides, so they do not run over the frame.
  const auto separate = [&](int32_t at) {
    const Span crosswise = along(rect, across(axis));
    if (at <= along(rect, axis).from || at >= along(rect, axis).to) return;
    painter.drawLineWd(pointOf(axis, at, crosswise.from + 1), pointOf(axis, at, crosswise.to - 1));
  };
  const StripColumn titles(view, eitherField(getFormat(), u"Title", u"t"), rect, axis, Edge::start);
  const StripColumn numbers(view, numbering ? eitherField(getFormat(), u"Number", u"n") : nullptr,
                            rect, axis, Edge::end);
  std::optional<int32_t> start;
  int32_t number = 0;
  for (const Ref<YcLayoutRankBandElement>& rank : view.getChart()->getLayoutRanks()) {
    if (rank->bands.empty()) continue;
    // Only the first rank with bands draws a line at its beginning. Later ones start where the
    // previous one ended, so a gap goes to the following rank: bands at 100 to 200 and 220 to 300
    // give the ranges 100 to 200 and 200 to 300, with lines at 100, 200 and 300.
    if (!start) separate(*(start = rank->bands.front()->from()));
    const Span range{*start, rank->bands.back()->to()};
    start = range.to;
    separate(range.to);
    const int32_t numberBefore = number;
    for (const Ref<YcBand>& band : rank->bands) {
      // The count runs on across ranks and skips hidden bands: three bands with one hidden, then
      // two more, give 1, 2 and 3, 4. It advances even when numbering is off, since the test below
      // depends on it.
      if (!band->isHidden()) numbers.write(decimalText(++number), band->span(), textCentered);
    }
    // A rank whose bands are all hidden gets no title.
    if (number > numberBefore) {
      titles.write(rank->getTitle(*this), range, axis == Axis::row ? uint32_t{textCentered} : 0);
    }
  }
}

// A target of another class still receives what the base copies.
void YcLayoutRankBorderBox::copyTo(YcBox& target, const CopyMap* copies) const {
  if (auto* const other = dynamic_cast<YcLayoutRankBorderBox*>(&target)) {
    other->numbering = numbering;
  }
  YcBox::copyTo(target, copies);
}

// The order of the calls is the order in the file, with the base last. Ranks are read here only
// from files before 28 March 2001, and the border mode only from those that also reach 5 November
// 1997. This box is passed along as the owner of their single titles.
void YcLayoutRankBorderBox::fields(Fields& fields) {
  const bool keepsRanks = fields.since(28, 3, 2001).absent();
  fields.i32(numbering);
  if (keepsRanks && !fields.since(5, 11, 1997).absent()) {
    loadedBorderMode = fields.archive().readLong();
  }
  fields.since(7, 11, 1997).ref(titleDateFormat_);
  if (keepsRanks) {
    fields.elements(loadedRanks, [&](Ref<YcLayoutRankBandElement>& rank) {
      rank = make<YcLayoutRankBandElement>();
      rank->fieldsWithin(fields, this);
    });
  }
  YcBox::fields(fields);
}

}  // namespace engine
