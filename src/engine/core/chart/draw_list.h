#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/core/chart/row_index.h"
#include "engine/core/geometry.h"
#include "engine/links/connector_route.h"

namespace engine {

class YcChart;
class YcGraphObject;
class YcView;
struct Hit;

// The objects that a chart draws itself, by their priority, instead of leaving them to their bands.
//
// Links and bars, of which there are as many as rows, are filed under the rows between which they
// lie. So a picture or a hit test costs as much as there is in its rows, and an object that comes,
// goes or moves costs the same in any chart. Rows that come or go shift the others, which the
// raster remembers; when there are too many of them, or rows are moved, all is filed anew, once,
// without measuring any. For pages, and for pictures in stripes, links that run on top of each
// other are filed only where they turn off: else each part would draw all those that pass it.
class DrawList {
 public:
  // How far a link with its annotation, or a bar with its labels, may stick out of its rows.
  static constexpr int32_t kReachBeyondRows = 5000;

  explicit DrawList(YcChart& chart);
  ~DrawList();

  void add(YcGraphObject& object);  // holds it
  void remove(YcGraphObject& object);
  void clear();
  bool contains(const YcGraphObject& object) const { return entries_.contains(&object); }
  // It may lie in other rows now, and so may the links that hang on it.
  void noteMoved(const YcGraphObject& object);
  void forgetParts();  // after the last one of an output

  // In the order in which they came.
  std::vector<Ref<YcGraphObject>> all() const;
  // All that may reach into a range of y, in no order. What they cover has yet to be measured.
  std::vector<YcGraphObject*> near(Span y);
  // Whether the next question files all anew.
  bool isOutOfDate() const;
  // From the first to the last row of the links that may reach into a range of y: there they lie,
  // and will still lie when they go another way round a bar. O(log n) and those links.
  Span reachOfLinksNear(Span y);

  // What is to be seen in a rectangle of a window, in the order of drawing.
  class Picture {
   public:
    // Below the separators of the bands; the links that lie between those and the contents of the
    // bands; above the contents.
    enum class Layer { background, links, foreground };
    void draw(YcView& view, Layer layer) const;

   private:
    friend class DrawList;
    struct Part {
      Ref<YcGraphObject> object;
      std::optional<Connection> ends;  // of a link
    };
    RectWd rect_;
    int32_t diagramEnd_ = 0;
    std::vector<Part> parts_;
  };
  // Marks stick out of their objects by a width.
  Picture pictureOf(const RectWd& rect, const RectWd& window, int32_t markWidth = 0);

  // The topmost object in the box: of those in front of the bands' contents, or of
  // those behind them. With a kind, only objects of it are asked.
  enum class Level { inFront, behind };
  Hit identify(const RectWd& box, Level level, ClassId kind);

  void fields(Fields fields);
  void reorganize();

 private:
  struct Entry {
    Ref<YcGraphObject> object;
    uint64_t arrival = 0;
  };

  // What finding it has measured isn't measured again to sort and to draw it.
  struct Measured {
    YcGraphObject* object;
    RectWd box;                        // empty for a curve, whose box would take long
    std::optional<Connection> ends{};  // of a link
  };

  void file(YcGraphObject& object);
  void fileAll();
  // In the raster; nothing while that is not known.
  std::optional<std::array<uint32_t, 2>> placesOfEndRows(const YcGraphObject& object) const;
  void fileAnew(const YcGraphObject* object) noexcept;
  bool wantsParts() const;
  uint64_t rowChanges() const;
  void bringUpToDate();
  bool isFilingAllCheaper() const;
  RowRange rowsNear(Span y) const;
  RowRange rowsWhenFiled(RowRange rows) const;  // as the index counts them
  std::optional<Measured> findIn(YcGraphObject& object, const RectWd& rect,
                                 const RectWd& window) const;
  std::vector<const Measured*> inDrawingOrder(const std::vector<Measured>& objects) const;

  YcChart& chart_;
  std::unordered_map<const YcGraphObject*, Entry> entries_;
  uint64_t arrivals_ = 0;
  RowIndex<YcGraphObject*> index_;
  bool isWhole_ = false;  // the index; else all is filed anew
  bool isForParts_ = false;
  uint64_t rowOrder_ = 0;  // the raster's, by which the index counts rows
  std::unordered_set<const YcGraphObject*> waiting_;  // to be filed
  Ref<KlObject> loaded_;                              // until reorganize
};

}  // namespace engine
