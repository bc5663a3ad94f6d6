#include <algorithm>

#include "app/base/texts/text.h"
#include "platform/ui/controls/buttons.h"
#include "ui/controls/grid/grid.h"

namespace ui {
namespace {

constexpr Argb kLightLines = 0xFFEBEFF3;
constexpr Argb kVeilOfDisabled = 0x99FFFFFF;

Rect centredIn(const Rect& box, Size size) {
  return {box.x + (box.width - size.width) / 2, box.y + (box.height - size.height) / 2, size.width,
          size.height};
}

void drawFrame(Graphics& graphics, const Rect& box, Argb color) {
  graphics.drawRectangle({color, 1}, toRectF({box.x, box.y, box.width - 1, box.height - 1}));
}

}  // namespace

// How a cell looks

Text KlBAGridCtrl::shownText(CellPosition cell) const {
  if (hasColumnType(cell.column, Traits::numbersFrom0)) return app::toText(cell.row);
  if (hasColumnType(cell.column, Traits::numbersFrom1)) return app::toText(cell.row + 1);
  return getText(cell);
}

// "End, Values, 06 Mar 27": the first text of the row, the heading of the column, and the cell. The
// text of a check box may stand behind it.
Text KlBAGridCtrl::shownValue() const {
  if (!isValidCell(current_)) return {};
  const auto [column, row] = current_;
  const bool isCheck = hasColumnType(column, Traits::checkBox | Traits::limitedChecks);
  Text said;
  const auto say = [&said](const Text& part) {
    said += (said.empty() || part.empty() ? u"" : u", ") + part;
  };
  for (int other = 0; said.empty() && other < (isCheck ? getNoOfColumns() : column); ++other)
    say(shownText({other, row}));
  if (look.showsHeading) say(columns_[column].heading);
  if (isCheck) {
    say(controls::sayCheckMark(*desktop(), getCheck(current_)));
  } else {
    const Text text = getToolTipText({.cell = current_, .button = {}, .text = shownText(current_)});
    say(text.empty() ? textOfValue(column, getCell(current_).value) : text);
  }
  return said;
}

TextStyle KlBAGridCtrl::styleOf(CellPosition at) const {
  const KlBAGridCell& cell = getCell(at);
  const bool isRight =
      cell.alignment == Align::near && hasColumnType(at.column, Traits::rightAligned);
  TextStyle style = textStyle(isRight ? Align::far : cell.alignment);
  style.font = cell.font.value_or(theme().styled(cell.bold, cell.italic));
  style.color = cell.textColor         ? cell.textColor
                : isNewRowLine(at.row) ? Theme::kSoftInk
                                       : Theme::kInk;
  return style;
}

Argb KlBAGridCtrl::groundOf(CellPosition at) const {
  const Column& column = columns_[at.column];
  if (const Argb own = getCell(at).bkColor) return own;
  if (column.cellColor) return column.cellColor;
  if (!hasAny(column.traits, Traits::readOnly)) return look.cellColor;
  return hasAny(column.traits, Traits::greyed) ? Theme::kPanel : look.readOnlyColor;
}

bool KlBAGridCtrl::isHighlighted(CellPosition cell) const {
  return holdsFocus() && cell.row == current_.row &&
         (look.highlightsWholeRow || cell.column == current_.column) &&
         !hasColumnType(cell.column, Traits::noHighlight | Traits::framedFocus);
}

// The whole

void KlBAGridCtrl::paint(Graphics& graphics) {
  theme().drawBox(graphics, area(), look.cellColor, 0);
  const Rect cells = getCellArea();
  const Rect headings{kFrameWidth, kFrameWidth, bounds().width - 2 * kFrameWidth, headingHeight()};
  fill(graphics, headings, Theme::kPanel);
  for (int column = 0; column < getNoOfColumns(); ++column) {
    const Rect heading = getCellRect({column, CellPosition::kHeading});
    if (heading.width == 0 || heading.right() <= 0 || heading.x >= bounds().width) continue;
    if (look.showsHeading) paintHeading(graphics, column);
    const platform::SavedState saved(graphics);
    graphics.clipTo(toRectF(cells));
    paintColumn(graphics, column);
  }
  if (look.showsHeading)
    fill(graphics, {headings.x, cells.y - 1, headings.width, 1}, Theme::kLines);

  if (holdsFocus() && isValidCell(current_)) {
    const platform::SavedState saved(graphics);
    graphics.clipTo(toRectF(cells));
    for (const CellButton button : buttons_) paintButton(graphics, button);
    drawFrame(graphics, getCellRect(current_), Theme::kAccent);
  }
}

void KlBAGridCtrl::paintOver(Graphics& graphics) {
  if (!isEnabled()) fill(graphics, area(), kVeilOfDisabled);
  const bool showsFocus = hasFocus() && !isValidCell(current_);
  theme().drawBox(graphics, area(), 0,
                  showsFocus    ? Theme::kAccent
                  : isEnabled() ? Theme::kFieldLines
                                : Theme::kLines);
}

void KlBAGridCtrl::paintHeading(Graphics& graphics, int index) const {
  const Column& column = columns_[index];
  const Rect box = getCellRect({index, CellPosition::kHeading});
  if (column.headingColor) fill(graphics, box, column.headingColor);
  drawText(graphics, column.heading, inset(box, textMargin(), 0),
           {theme().bold, Theme::kSoftInk, column.alignment, isMirrored()});
  const bool hidesNext = index + 1 < getNoOfColumns() && columns_[index + 1].width == 0;
  fill(graphics, {isMirrored() ? box.x : box.right() - 1, box.y, 1, box.height},
       hidesNext ? Theme::kSoftInk : Theme::kLines);
}

void KlBAGridCtrl::paintColumn(Graphics& graphics, int index) {
  const Column& column = columns_[index];
  const Rect cells = getCellArea(), top = getCellRect({index, 0});
  if (column.cellColor) fill(graphics, {top.x, cells.y, top.width, cells.height}, column.cellColor);
  const auto [first, end] = rowsInSight();
  for (int row = first; row < end; ++row) {
    const Rect box = getCellRect({index, row});
    if (!isBlank({index, row})) paintCell(graphics, {index, row});
    if (look.showsLines) fill(graphics, {box.x, box.bottom() - 1, box.width, 1}, kLightLines);
  }

  const bool hasLine = hasAny(column.traits, Traits::rightLine | Traits::longRightLine);
  if (!hasLine && !look.showsLines) return;
  const int bottom = hasAny(column.traits, Traits::longRightLine)
                         ? cells.bottom()
                         : getCellRect({index, end - (isNewRowLine(end - 1) ? 1 : 0)}).y;
  fill(graphics, {isMirrored() ? top.x : top.right() - 1, cells.y, 1, bottom - cells.y},
       hasLine ? Theme::kLines : kLightLines);
}

// One cell

void KlBAGridCtrl::paintCell(Graphics& graphics, CellPosition at) {
  const KlBAGridCell& cell = getCell(at);
  const Rect box = getCellRect(at);
  const platform::SavedState saved(graphics);
  graphics.clipTo(toRectF(box));
  fill(graphics, box, isHighlighted(at) ? look.focusColor : groundOf(at));

  const CellDrawInfo info{at, graphics, textRect(at), styleOf(at)};
  if (hasColumnType(at.column, Traits::ownerDrawn) && !isNewRowLine(at.row)) {
    const platform::SavedState beforeOwner(graphics);
    drawCellContents(info);
    listener().drawCell(*this, info);
  }
  paintText(info, paintImages(info));
  if (cell.frameColor)
    drawFrame(graphics, {box.x, box.y, box.width - 1, box.height - 1}, cell.frameColor);
  onCellDrawn(info);
  if (!cell.enabled) fill(graphics, box, kVeilOfDisabled);
}

// Answers the room that is left for the text.
Rect KlBAGridCtrl::paintImages(const CellDrawInfo& info) const {
  const KlBAGridCell& cell = getCell(info.cell);
  const bool isCentred = hasColumnType(info.cell.column, Traits::centredImage);
  Rect room = inset(info.area, textMargin(), 0);
  const auto placeFor = [&](Size size) {
    if (isCentred) return centredIn(info.area, size);
    const int x = isMirrored() ? room.right() - size.width : room.x;
    const int taken = std::min(size.width + textMargin(), room.width);
    room = {room.x + (isMirrored() ? 0 : taken), room.y, room.width - taken, room.height};
    return centredIn({x, room.y, size.width, room.height}, size);
  };

  const Size square{theme().iconSize(), theme().iconSize()};
  if (hasColumnType(info.cell.column, Traits::checkBox)) {
    drawCheckMark(info.graphics, theme(), placeFor(square), cell.checked, true);
  } else if (cell.icon != Icon::none) {
    drawIcon(info.graphics, *this, cell.icon, placeFor(square));
  }
  if (cell.picture) {
    Rect part = inset({0, 0, cell.picture->size().width, cell.picture->size().height},
                      look.imageMargin, look.imageMargin);
    part.width = std::min(part.width, room.width);
    part.height = std::min(part.height, room.height);
    info.graphics.drawImage(*cell.picture, toRectF(placeFor({part.width, part.height})),
                            toRectF(part), {.transparent = Theme::kGround});
  }
  return room;
}

void KlBAGridCtrl::paintText(const CellDrawInfo& info, const Rect& room) const {
  const Column& column = columns_[info.cell.column];
  const Text text = shownText(info.cell);
  const bool connects = hasAny(column.traits, Traits::connectors) && info.cell != current_;
  if (connects && text == column.connectorText) return paintConnector(info, 0);
  if (text.empty()) return;
  TextStyle style = info.style;
  style.keepsEnd = hasAny(column.traits, Traits::pathEllipsis);
  drawText(info.graphics, text, room, style);
  if (connects) paintConnector(info, measureText(text, style.font).width + 2 * textMargin());
}

// It ends in a tick unless the next cell carries it on.
void KlBAGridCtrl::paintConnector(const CellDrawInfo& info, int from) const {
  const Column& column = columns_[info.cell.column];
  const CellPosition next{info.cell.column + 1, info.cell.row};
  const bool goesOn = isValidCell(next) && hasColumnType(next.column, Traits::connectors) &&
                      getText(next) == column.connectorText;
  const Rect box = mirrored(info.area);
  const int to = box.width - (goesOn ? 0 : textMargin());
  if (from >= to) return;
  const Argb color = column.lineColor ? column.lineColor : Theme::kSoftInk;
  fill(info.graphics, mirrored({box.x + from, box.y + box.height / 2, to - from, 1}), color);
  if (!goesOn)
    fill(info.graphics, mirrored(inset({box.x + to, box.y, 1, box.height}, 0, textMargin())),
         color);
}

void KlBAGridCtrl::paintButton(Graphics& graphics, CellButton button) const {
  const Rect box = getButtonRect(button);
  if (box.empty()) return;
  fill(graphics, box, Theme::kPanel);
  fill(graphics, {isMirrored() ? box.right() - 1 : box.x, box.y, 1, box.height}, Theme::kLines);
  if (button == CellButton::spin) {
    const Rect arrows = inset(box, 0, theme().scaled(2));
    const int half = arrows.height / 2;
    drawDropArrow(graphics, theme(), {box.x, arrows.y, box.width, half}, true, true);
    drawDropArrow(graphics, theme(), {box.x, arrows.y + half, box.width, half}, true);
  } else if (button == CellButton::icon) {
    drawIcon(graphics, *this, buttonIconOf(current_), box);
  } else if (button == CellButton::ellipsis) {
    drawIcon(graphics, *this, Icon::more, box);
  } else {
    drawDropArrow(graphics, theme(), box, true);
  }
}

}  // namespace ui
