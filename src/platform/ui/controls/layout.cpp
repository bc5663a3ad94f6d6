#include "platform/ui/controls/layout.h"

#include <algorithm>

#include "platform/ui/controls/buttons.h"
#include "platform/ui/controls/label.h"

namespace controls {
namespace {

// One column or row of a table.
struct Track {
  bool used = false;
  bool grows = false;
  int length = 0;
  int start = 0;
};

int lengthOf(const std::vector<Track>& tracks, int gap) {
  int length = 0;
  for (const Track& track : tracks) length += track.used ? track.length + gap : 0;
  return std::max(length - gap, 0);
}

void shareOut(std::vector<Track>& tracks, int room, int gap) {
  int rest = std::max(room - lengthOf(tracks, gap), 0);
  int growing = static_cast<int>(std::ranges::count(tracks, true, &Track::grows));
  int start = 0;
  for (Track& track : tracks) {
    const int share = track.grows ? rest / growing-- : 0;
    rest -= share;
    track.length += share;
    track.start = start;
    if (track.used) start += track.length + gap;
  }
}

// Rows, columns and forms are all this.
class Table : public Control {
 public:
  Table(int columns, const std::vector<Layout>& items) : columns_(std::max(columns, 1)) {
    for (const Layout& item : items) add(item.control());
  }

  Size naturalSize() const override {
    const auto [columns, rows, sizes, cells] = measure();
    return {lengthOf(columns, columnGap()), top() + lengthOf(rows, theme().gap())};
  }

  bool stretchesLastColumn = false;

 protected:
  virtual int top() const { return 0; }

 private:
  struct Tracks {
    std::vector<Track> columns, rows;
    std::vector<Size> sizes = {};
    std::vector<int> cells = {};  // of the items, counted along the rows; −1 for none
  };

  // Columns and groups stand further apart than the controls of a line.
  int columnGap() const {
    const auto isColumn = [](const auto& item) {
      const auto* const inner = dynamic_cast<const Table*>(item.get());
      return inner && inner->columns_ == 1;
    };
    const bool isWide = !stretchesLastColumn && std::ranges::any_of(children(), isColumn);
    return isWide ? theme().scaled(24) : theme().gap();
  }

  // What grows in a row alone asks for no height, and what grows in a column alone for no width.
  static bool growsIn(const Control& item, bool sideways) {
    if (item.grows) return true;
    const auto* const inner = dynamic_cast<const Table*>(&item);
    if (!inner || (sideways ? inner->columns_ == 1 : inner->columns_ > 1)) return false;
    return std::ranges::any_of(
        item.children(), [&](auto& one) { return one->isWanted() && growsIn(*one, sideways); });
  }

  Tracks measure() const {
    std::vector<Size> sizes;
    for (const auto& item : children()) {
      const Size size = item->isWanted() ? item->naturalSize() : Size();
      sizes.push_back({std::min(size.width, widest()), size.height});
    }
    Tracks tracks = inColumns(columns_, sizes);
    for (int count = columns_ - 1; count > 0 && lengthOf(tracks.columns, columnGap()) > widest();
         --count) {
      if (isOneRow() || columns_ % count == 0) tracks = inColumns(count, sizes);
    }
    return tracks;
  }

  bool isOneRow() const { return std::ssize(children()) <= columns_; }

  // What is empty leaves no hole in a row that goes on below.
  Tracks inColumns(int count, const std::vector<Size>& sizes) const {
    const bool isBroken = isOneRow() && count < columns_;
    std::vector<int> cells;
    int next = 0;
    for (const Size& size : sizes) cells.push_back(isBroken && size.width == 0 ? -1 : next++);
    const int rows = (next + count - 1) / count;
    Tracks tracks{std::vector<Track>(count), std::vector<Track>(rows), sizes, cells};
    for (int index = 0; const auto& item : children()) {
      const int cell = cells[index];
      const Size size = sizes[index++];
      if (cell < 0 || !item->isWanted()) continue;
      Track& column = tracks.columns[cell % count];
      Track& row = tracks.rows[cell / count];
      column = {true, column.grows || growsIn(*item, true), std::max(column.length, size.width)};
      row = {true, row.grows || (columns_ == 1 && growsIn(*item, false)),
             std::max(row.length, size.height)};
    }
    tracks.columns.back().grows |=
        tracks.columns.back().used && (count == 1 || stretchesLastColumn);
    if (count > 1 && rows == 1) tracks.rows[0].grows = tracks.rows[0].used && !stretchesLastColumn;
    return tracks;
  }

  void arrange() override {
    auto [columns, rows, sizes, cells] = measure();
    shareOut(columns, bounds().width, columnGap());
    shareOut(rows, bounds().height - top(), theme().gap());
    for (int index = 0; index < std::ssize(children()); ++index) {
      Control& item = *children()[index];
      if (cells[index] < 0) {
        item.setBounds({});
        continue;
      }
      const Track& column = columns[cells[index] % columns.size()];
      const Track& row = rows[cells[index] / columns.size()];
      const Rect cell{column.start, top() + row.start, column.length, row.length};
      item.setBounds(mirrored(placeIn(cell, item, sizes[index])));
    }
  }

  // Beside something tall, a line of text or a field stays level with its first line.
  Rect placeIn(Rect cell, const Control& item, Size natural) const {
    if (dynamic_cast<const Button*>(&item) && !item.grows) cell.width = natural.width;
    const int line = std::min(cell.height, theme().fieldHeight());
    if (natural.height > line || columns_ == 1) return cell;
    return {cell.x, cell.y + (line - natural.height) / 2, cell.width, natural.height};
  }

  int columns_;
};

// The first within that takes input, unless it has a caption or a label of its own.
Control* findUnnamed(Control& area) {
  const std::vector<Control*> all = area.descendants();
  const auto first = std::ranges::find_if(all, &Control::takesFocus);
  const bool hasName =
      first == all.end() || !(*first)->caption.empty() ||
      std::ranges::any_of(all, [&](const Control* one) { return one->named() == *first; });
  return hasName ? nullptr : *first;
}

class Group final : public Table {
 public:
  Group(TextView heading, const std::vector<Layout>& items) : Table(1, items) {
    named_ = findUnnamed(*this);
    caption = heading;
  }

  Control* named() const override { return named_; }

  Size naturalSize() const override {
    const Size inner = Table::naturalSize();
    return {std::max(inner.width, measureText(plainCaption(caption), theme().bold).width),
            inner.height};
  }

 private:
  int top() const override { return theme().rowHeight() + theme().gap(); }

  void paint(Graphics& graphics) override {
    TextStyle style = textStyle();
    style.font = theme().bold;
    const Rect heading{0, 0, bounds().width, theme().rowHeight()};
    // A letter that the application has marked leads nowhere without such a control.
    named_ ? drawCaption(graphics, caption, heading, style)
           : drawText(graphics, plainCaption(caption), heading, style);
    fill(graphics, {0, theme().rowHeight() - 1, bounds().width, 1}, Theme::kLines);
  }
  void refresh() override {
    if (named_) named_->caption = caption;
  }

  Control* named_ = nullptr;
};

class Toolbar final : public Control {
 public:
  explicit Toolbar(const std::vector<Layout>& items) {
    for (const Layout& item : items) add(item.control());
  }

  Size naturalSize() const override {
    Size all;
    for (const Rect& place : places()) {
      all = {std::max(all.width, place.right()), std::max(all.height, place.bottom())};
    }
    return all;
  }

 private:
  std::vector<Rect> places() const {
    std::vector<Size> sizes;
    for (const auto& item : children())
      sizes.push_back(item->isWanted() ? item->naturalSize() : Size());
    return placeInLines(sizes, std::min(theme().scaled(640), widest()), theme().scaled(2));
  }

  void arrange() override {
    for (int index = 0; const Rect& place : places())
      children()[index++]->setBounds(mirrored(place));
  }
};

class Sample final : public Control {
 public:
  Sample(Size size, std::function<void(Graphics&, const Rect&)> paint)
      : size_(size), paint_(std::move(paint)) {}
  Size naturalSize() const override {
    return {theme().scaled(size_.width), theme().scaled(size_.height)};
  }

 private:
  void paint(Graphics& graphics) override { paint_(graphics, area()); }

  Size size_;
  std::function<void(Graphics&, const Rect&)> paint_;
};

class FormLabel final : public Label {
 public:
  FormLabel(TextView text, Control& field) {
    caption = text;
    shownIf = [&field] { return field.isWanted(); };
    enabledIf = [&field] { return field.isEnabled(); };
    named_ = findUnnamed(field);
    if (field.caption.empty()) suppliedId = std::exchange(field.suppliedId, 0);
  }

  Control* named() const override { return named_; }

 private:
  void refresh() override {
    if (named_) named_->caption = caption;
  }

  Control* named_ = nullptr;
};

}  // namespace

std::vector<Rect> placeInLines(const std::vector<Size>& items, int widest, int gap) {
  std::vector<Rect> places;
  Point next;
  int bottom = 0;
  for (const auto& [width, height] : items) {
    if (next.x > 0 && next.x + width > widest) next = {0, bottom + gap};
    places.push_back({next.x, next.y, width, height});
    if (width > 0) next.x += width + gap;
    bottom = std::max(bottom, next.y + height);
  }
  return places;
}

Layout row(std::vector<Layout> items) { return table(static_cast<int>(items.size()), items); }
Layout column(std::vector<Layout> items) { return table(1, items); }
Layout table(int columns, std::vector<Layout> items) {
  return std::make_shared<Table>(columns, items);
}
Layout group(TextView caption, std::vector<Layout> items) {
  return std::make_shared<Group>(caption, items);
}
Layout toolbar(std::vector<Layout> items) { return std::make_shared<Toolbar>(items); }

Layout form(std::vector<FormRow> rows) {
  std::vector<Layout> items;
  for (const auto& [label, field] : rows) {
    items.insert(items.end(), {std::make_shared<FormLabel>(label, *field.control()), field});
  }
  const auto made = std::make_shared<Table>(2, items);
  made->stretchesLastColumn = true;
  return made;
}

Layout space() { return Layout(std::make_shared<Control>()).grow(); }
Layout place(Control& member) { return std::shared_ptr<Control>(std::shared_ptr<void>(), &member); }

Layout sample(Size size, std::function<void(Graphics&, const Rect&)> paint) {
  return std::make_shared<Sample>(size, std::move(paint));
}

}  // namespace controls
