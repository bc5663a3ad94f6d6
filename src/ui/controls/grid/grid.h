#pragma once

#include "platform/ui/controls/combo_box.h"
#include "ui/controls/grid/grid_listener.h"
#include "ui/controls/grid/grid_table.h"

namespace ui {

// The table of dialogs and property pages. It makes nothing of its texts: it tells a GridListener
// what the user does, and that may refuse or complete it. What the program changes is not told,
// except that it has moved the current cell or deleted a row.
//
// Lengths that are given to it are meant for the usual font. An input and its picture cost the same
// with any number of rows.
class KlBAGridCtrl : public Control, public GridTable {
 public:
  explicit KlBAGridCtrl(GridListener* listener = nullptr);
  void setListener(GridListener* listener) { listener_ = listener; }

  struct Look {
    int rows = 8;      // for which it asks for room
    int widest = 900;  // it asks for no more, and scrolls
    int rowHeight = 24;
    bool showsHeading = true;
    bool showsLines = true;
    bool highlightsWholeRow = false;
    int imageMargin = 0;  // is cut off the pictures of cells
    Argb focusColor = Theme::kSelection;
    Argb cellColor = Theme::kGround;
    Argb readOnlyColor = Theme::kGround;
  };
  Look look;

  // ---- Columns

  // At least so wide, and wide enough for its heading. Answers where it has gone.
  int InsertColumn(int column, TextView heading, int leastWidth, Traits traits = Traits::none);
  void DeleteColumn(int column);
  void setColumnHeading(int column, TextView heading);  // and makes room for it

  int getColumnWidth(int column) const { return columns_.at(column).width; }  // as it is shown
  void setColumnWidth(int column, int width);                                 // 0 hides it
  void optimizeColumnWidth(int column, int leastWidth);  // for the texts that it has now
  void adjustColumnWidth(int column);                    // it takes the room that others leave

  // ---- Rows

  // The text and the data are those of its first cell. Answers where it has gone.
  int InsertItem(int row = kAtEnd, TextView text = {}, std::int64_t data = 0);
  virtual bool DeleteItem(int row, bool force = false);  // the only row goes only by force
  virtual void DeleteAllItems();

  // Nothing for a row that is not there, or is the line for new rows.
  void swapRows(int one, int other);
  // They keep the order of equal rows, and the current cell follows its row.
  void sortByColumn(int column);  // by code units
  void sortRows(const std::function<bool(int row, int other)>& isBefore);
  void restoreRowOrder();  // in which they were inserted

  // Keeps a last row with "New..." in that column. A text that is typed there makes it a usual row,
  // and another one follows, as long as there are fewer than `maxRows`. It goes with its row.
  void showNewRowLine(int column, int maxRows = kAtEnd);

  // ---- The current cell

  CellPosition getCurrentCell() const { return current_; }
  int getCurrentRow() const { return current_.row; }
  int getCurrentColumn() const { return current_.column; }
  // Tells the listener, even of the same cell, and brings it into sight. False when it is refused.
  bool setCurrentCell(CellPosition cell);
  virtual void resetCurrentCell();

  // ---- What the user does, for those who do it in the user's name

  bool isEditing() const { return std::holds_alternative<Editing>(state_); }
  void startTextEditing();
  bool endTextEditing();  // false when what was typed is refused, and the editor stays
  bool commitCellText(CellPosition cell, TextView text);
  void toggleCheck(CellPosition cell);
  void pressEditorButton(CellButton button);
  virtual void openDropDown() { pressEditorButton(CellButton::dropDown); }  // F4
  virtual void activateCurrentCell();                                       // Space

  // ---- Where things are

  int getRowHeight() const { return std::max(theme().scaled(look.rowHeight), 1); }
  int getNoOfVisibleRows() const { return getCellArea().height / getRowHeight(); }
  Rect getCellArea() const;                   // without heading and scroll bars
  Rect getCellRect(CellPosition cell) const;  // also of a heading
  Rect getVisibleCellRect(CellPosition cell) const;
  Rect getButtonRect(CellButton button) const;  // empty unless it is shown
  CellPosition cellFromPoint(Point point) const;
  void scrollIntoSight(CellPosition cell);

  Size naturalSize() const override;
  bool takesFocus() const override { return true; }
  Refusal store() override;

 protected:
  // ---- For grids with cells of their own

  virtual void onCurrentCellChanged() {}
  virtual void onCurrentCellClicked(const Input&) {}  // once more, and its text is read-only
  virtual void onEditorButton(CellButton) {}
  virtual void onComboSelection(const ComboSelection&) {}
  virtual int presentEntry(CellPosition cell) const;  // in its column's list, or −1
  virtual Answer askToToggle(const CheckChange& change);
  virtual Text getToolTipText(const ToolTipRequest& request) const { return request.text; }
  virtual Text textOfValue(int /*column*/, const CellValue&) const {
    return {};
  }  // that is painted
  virtual Argb groundOf(CellPosition cell) const;
  virtual TextStyle styleOf(CellPosition cell) const;
  virtual Icon buttonIconOf(CellPosition cell) const { return getCell(cell).buttonIcon; }
  virtual void drawCellContents(const CellDrawInfo&) {}
  virtual void drawComboItem(const EntryDrawInfo&) {}
  virtual void onCellDrawn(const CellDrawInfo&) {}

  GridListener& listener() const;

  // Where the cell is after the question; nothing after a refusal, or when it has gone.
  std::optional<CellPosition> ifAccepted(CellPosition cell, const std::function<Answer()>& ask);
  // Whether it is accepted, and the current cell is still the one that was asked about.
  bool staysCurrent(const std::function<Answer()>& ask);
  // Has the listener read the current row, which may never have been in sight. False when the
  // current cell is then another one, or can't be edited.
  bool readCurrentRow();

  void widenFor(CellPosition cell);  // its column, if it would be cut

  // Lays a field over the current cell. When that is left it is taken away, and `closed` is called,
  // with false after Escape. That may open another.
  void openEditor(std::shared_ptr<Control> field, std::function<void(bool keeps)> closed,
                  bool hidesButtons = false);
  // Drops a list or a palette down from the current cell. It gets the keys until `becomeIdle`.
  void dropDown(auto& popup, const auto&... contents) {
    becomeIdle();
    state_ = ListOpen{[&] { popup.close(); }, [&](const Input& key) { return popup.keyDown(key); }};
    popup.open(*this, getVisibleCellRect(current_), contents...);
  }
  bool isIdle() const { return std::holds_alternative<Idle>(state_); }
  void becomeIdle();  // untold: what was typed is lost

  void refresh() override;
  bool keyDown(const Input& input) override;
  bool type(TextView text) override;
  void focusChanged(bool has) override;

 private:
  static constexpr int kFrameWidth = 1;

  struct Idle {};
  struct Editing {
    std::shared_ptr<Control> field;
    std::function<void(bool)> closed;
    bool hidesButtons;
  };
  struct ListOpen {
    std::function<void()> close;
    std::function<bool(const Input&)> keyDown;
  };
  struct Resizing {
    int column;
    int grip;  // how far beside the border the pointer is
  };

  // grid_navigation.cpp
  bool isBlank(CellPosition cell) const;    // on the line for new rows, beside its text
  bool canStayOn(CellPosition cell) const;  // though it may be disabled
  bool canEnter(CellPosition cell) const;
  std::optional<CellPosition> enterableFor(CellPosition target) const;
  std::optional<CellPosition> nextEnterable(CellPosition from, int columns, int rows) const;
  std::optional<CellPosition> nearestEnterable() const;
  std::optional<CellPosition> targetOfKey(const Input& input) const;
  bool moveTo(CellPosition cell);
  bool arriveAt(CellPosition cell);
  void ensureCurrentCell();
  void enterByKey();
  bool commandKey(const Input& input);
  void clickCell(CellPosition cell, const Input& input);
  bool pressButtonAt(Point point);
  void press(const Input& input) override;
  void doubleClick(const Input& input) override;
  void move(const Input& input) override;
  void release(const Input& input) override;
  void cancelPress() override;
  bool wheel(const Input& input) override;
  const char* cursorAt(Point point) const override;
  ToolTip toolTipAt(Point point) override;

  // grid_editing.cpp
  void closeEditor(bool keeps);
  bool mayType();
  void openTextEditor(TextView text);
  void textEditorClosed(const Text& typed);
  bool offerText(TextChange& change);
  void flipCheck(CellPosition cell);
  bool offersButton(CellButton button);
  void updateButtons();
  Entries listedEntries();
  void openList();
  void chooseEntry(int index);
  void spin(int steps);
  bool takesFocusByClick() const override { return !isEditing(); }
  void childLostFocus() override;

  // grid_layout.cpp
  int headingHeight() const;
  int buttonWidth() const { return theme().scaled(22); }
  int textMargin() const { return theme().scaled(6); }
  bool holdsFocus() const;
  Rect textRect(CellPosition cell) const;
  std::optional<CellButton> buttonAt(Point point) const;
  std::optional<int> borderAt(Point point) const;
  int distanceFromStart(Point point) const;
  std::pair<int, int> rowsInSight() const;
  int neededWidth(CellPosition cell) const;  // for its images and text; also of a heading
  void fit(int column);
  void layOut();
  void scrolled();
  void arrange() override;

  // grid_painting.cpp
  Text shownText(CellPosition cell) const;
  Text shownValue() const override;
  bool isHighlighted(CellPosition cell) const;
  void paintHeading(Graphics& graphics, int column) const;
  void paintColumn(Graphics& graphics, int column);
  void paintCell(Graphics& graphics, CellPosition cell);
  Rect paintImages(const CellDrawInfo& info) const;
  void paintText(const CellDrawInfo& info, const Rect& room) const;
  void paintConnector(const CellDrawInfo& info, int from) const;
  void paintButton(Graphics& graphics, CellButton button) const;
  void paint(Graphics& graphics) override;
  void paintOver(Graphics& graphics) override;

  GridListener* listener_;

  CellPosition current_;
  CellPosition previous_;
  std::vector<CellButton> buttons_;  // that the current cell shows
  std::variant<Idle, Editing, ListOpen, Resizing> state_;
  bool hadFocus_ = false;  // before the present input

  platform::Font fittedFont_;
  std::optional<CellPosition> wantedInSight_;  // as soon as it has a size
  ScrollBar verticalBar_{ScrollBar::Direction::vertical};
  ScrollBar horizontalBar_{ScrollBar::Direction::horizontal};
  DropDownList list_;
};

}  // namespace ui
