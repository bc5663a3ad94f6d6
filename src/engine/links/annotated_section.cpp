/*
 * A link's section and its annotation cell act as one: what places, removes, hides, suppresses or
 * draws the section does so for the cell too. The section holds the cell, while the cell has a
 * bare pointer back that is cleared when the section ends. When links have bands of their own, the
 * cell counts the node cells in its band along the link, and that count decides whether measuring
 * the cell moves the link's track to its edge. The section therefore has to be in its band before
 * the cell is placed.
 */
#include "engine/links/annotated_section.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/core/views/view.h"
#include "engine/formats/format.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// Annotation cells are cells too, but they do not count as occupants of a band.
bool isNodeCell(const YcGraphObject& object) {
  return object.isKindOf(YcCell::classId) && !object.isKindOf(YcLinkAnnCell::classId);
}

// The band is one that a link has to itself, beside the band of its annotation.
YcGraphObjBand* ownTrackOf(const YcLinkSection& section, const YcCell& cell) {
  // Null when the section is in no band, when links have no bands of their own, or when line and
  // cell share one. Callers then have no track to move.
  YcBand* const band = section.getBand();
  const bool own = band && section.getChart()->settings.links.bandOption != 0 &&
                   band->is(BandType::link) && band != cell.getRowOrColumn(band->getOrientation());
  return own ? dynamic_cast<YcGraphObjBand*>(band) : nullptr;
}

}  // namespace

YcLinkAnnCell::YcLinkAnnCell(YcAnnLinkSect& section)
    : YcCell(section.getSystem()), section_(&section) {}

YcBand* YcLinkAnnCell::getSectionBand() const { return section_ ? section_->getBand() : nullptr; }

bool YcLinkAnnCell::countsCellsOf(const YcBand& band) const {
  const YcBand* const own = getSectionBand();
  return own && own->getOrientation() == band.getOrientation() &&
         band.getChart()->settings.links.bandOption != 0;
}

void YcLinkAnnCell::setBand(YcBand& band) {
  if (countsCellsOf(band)) {
    // The count starts afresh when the cell gets a band along the link; a band across it leaves
    // the count alone. The two methods below then keep it up to date.
    otherCells_ = static_cast<int>(std::ranges::count_if(
        band.getObjects(), [](const Ref<YcGraphObject>& object) { return isNodeCell(*object); }));
  }
  YcCell::setBand(band);
}

void YcLinkAnnCell::noteObjectAdded(YcGraphObject& object, YcBand& band) {
  if (isNodeCell(object) && countsCellsOf(band)) ++otherCells_;
}

void YcLinkAnnCell::noteObjectRemoved(YcGraphObject& object, YcBand& band) {
  // Called for its effect on the track, not for its result: once the last node cell has gone, the
  // track can move to this cell's edge.
  if (isNodeCell(object) && countsCellsOf(band) && --otherCells_ == 0) getPortDistances();
}

// More than a getter: outside getUpdateBox it also sets the offset of the link's track.
Sides<int32_t> YcLinkAnnCell::getPortDistances() const {
  if (isSuppressed()) return YcCell::getPortDistances();
  const YcFormat& format = *getFormat();
  if (YcGraphObjBand* const track = section_ ? ownTrackOf(*section_, *this) : nullptr) {
    const Sides<int32_t> centered = YcCell::getPortDistances();
    // While the update box is measured, the track is only read, so asking for the box moves
    // nothing.
    if (inUpdateBox_) {
      if (track->getTrackOffset() != YcGraphObjBand::noTrackOffset) return centered;
    } else if (otherCells_ == 0) {
      // The offset leads from the middle to the edge inside the margin: 600 below the middle and a
      // bottom margin of 100 give 500.
      track->setTrackOffset(track->isRow() ? centered.bottom - format.getBottomMargin()
                                           : centered.right - format.getRightMargin());
      return centered;
    } else {
      // Beside node cells the track goes back to 0, and the distances below place this cell by its
      // first field instead.
      track->setTrackOffset(0);
    }
  }
  // The link runs along the edge of the first field.
  const YcFormat::FieldPorts atField = format.getFirstFieldPortCodes();
  const YcBand* const band = getSectionBand();
  return band && band->isRow() ? format.getPortPosition(PortCode(Side::top), atField.right)
                               : format.getPortPosition(atField.top, PortCode(Side::right));
}

UpdateBox YcLinkAnnCell::getUpdateBox() const {
  const Restore measuring(inUpdateBox_, true);
  UpdateBox update = YcCell::getUpdateBox();
  update.plain = false;
  return update;
}

Span YcLinkAnnCell::getTrackRange() const { return section_ ? section_->getTrackRange() : Span{}; }

int32_t YcLinkAnnCell::getAnnotationLimit(int32_t position, int32_t delta) {
  constexpr int32_t gap = 200;
  YcBand* const band = getSectionBand();
  if (!band || !band->isRow()) return 0;
  // Outside the node row of a rank, the position comes back as it was, without the delta.
  if (!band->getRootBand()->is(BandType::rank) || band->getRootBand()->getNodeBand() != band) {
    return position;
  }

  const SortedObjects& objects = static_cast<YcGraphObjBand*>(band)->objects();
  int index = 0;
  while (index < objects.size() && objects.at(index) != this) ++index;
  // A delta of 0 looks to the left, like a negative one. The cell's own section is no neighbour:
  // from index 4, with the section at 3, the look to the left goes on to 2.
  const int step = delta < 1 ? -1 : 1;
  const bool besideSection = objects.at(index + step) == section_;
  const YcGraphObject* const neighbour = objects.at(index + (besideSection ? 2 : 1) * step);
  if (!neighbour || !neighbour->getColumn())
    return besideSection && step < 0 ? 0 : position + delta;
  // A neighbour's column that ends at 3000 gives 3200 for a move to the left; one that begins at
  // 5000 gives 4800 for a move to the right.
  return step < 0 ? neighbour->getColumn()->to() + gap : neighbour->getColumn()->from() - gap;
}

void YcLinkAnnCell::drawWithHilite(YcView& view, YcHilite& hilite) {
  if (!isInShownBands()) return;
  if (view.showsOutlines) drawOutline(view, Color::grey, Color::yellow);
  drawIn(view, getBoundingBox(), &hilite);
}

void YcLinkAnnCell::fields(Fields& fields) {
  YcCell::fields(fields);
  YcAnnLinkSect* section = section_;  // a loaded section claims its cell itself
  fields.link(section);
}

// The base is complete when the cell is made, so the cell can already ask this section for its
// system.
YcAnnLinkSect::YcAnnLinkSect(KlSystem* system, YcBand* fromBand, YcProjectLink* link)
    : YcUnqLinkSect(system, fromBand, link), cell_(make<YcLinkAnnCell>(*this)) {
  cell_->setOwner(link);
}

YcAnnLinkSect::~YcAnnLinkSect() noexcept {
  cell_->section_ = nullptr;
  cell_->setOwner(nullptr);
}

void YcAnnLinkSect::setProjectLink(YcProjectLink* link) {
  cell_->setOwner(link);
  YcUnqLinkSect::setProjectLink(link);
}

std::optional<RectWd> YcAnnLinkSect::getAnnotationBox() const {
  if (!cell_->isPlaced()) return {};
  return cell_->getBoundingBox();
}

void YcAnnLinkSect::insertIntoRaster(YcBand* band, YcBand* annotationBand) {
  // This comes first because the cell compares bands with the one that the section lies in.
  YcUnqLinkSect::insertIntoRaster(band);
  if (!band || !annotationBand) return;
  YcBand* const parent = band->getParentBand();
  // When the link band is nested in a content band, the cell goes into the content band and the
  // line stays beside it. That is how ownTrackOf comes to find a track.
  const bool besideParent = getChart()->settings.links.bandOption != 0 &&
                            band->is(BandType::link) && parent && parent->is(BandType::content);
  band->getRaster().insertGraphObject(*cell_, annotationBand, besideParent ? parent : band);
}

void YcAnnLinkSect::removeSections() {
  // The track is found through the bands of section and cell, so it is reset before either is
  // removed.
  if (YcGraphObjBand* const track = ownTrackOf(*this, *cell_)) {
    track->setTrackOffset(YcGraphObjBand::temporaryTrack);
  }
  YcUnqLinkSect::removeSections();
  for (const Axis axis : bothAxes) {
    if (YcBand* const band = cell_->getRowOrColumn(axis)) {
      band->getRaster().removeGraphObject(*cell_, band);
    }
  }
}

bool YcAnnLinkSect::touchesRect(const RectWd& rect, Reach reach) const {
  const bool line = YcUnqLinkSect::touchesRect(rect, reach);
  const std::optional<RectWd> cell = getAnnotationBox();
  if (!cell) return line;
  // A contained cell must not widen the rectangle: for one from 0 to 100 and a cell from 50 to
  // 120, the union reaches 120 and the answer is no.
  return reach == Reach::contains ? line && unite(rect, *cell) == rect
                                  : line || touches(rect, *cell);
}

void YcAnnLinkSect::setVisibility(Visibility visibility) {
  YcUnqLinkSect::setVisibility(visibility);
  cell_->setVisibility(visibility);
}

void YcAnnLinkSect::setSuppressed(bool suppressed) {
  // The cell changes first, so that the band across the link is measured with its new state.
  cell_->setSuppressed(suppressed);
  if (YcBand* const crossing = getBand() ? cell_->getRowOrColumn(getRunAxis()) : nullptr) {
    crossing->calcMaxWidth();
  }
  YcUnqLinkSect::setSuppressed(suppressed);
}

void YcAnnLinkSect::drawItself(YcView& view) {
  if (view.showsLinks && !isHidden() && !isSuppressed()) {
    cell_->drawWithHilite(view, getDrawnHilite());
  }
  YcUnqLinkSect::drawItself(view);
}

void YcAnnLinkSect::fields(Fields& fields) {
  YcUnqLinkSect::fields(fields);
  fields.required(cell_);
  // Loading can put another cell in place of the one made by the constructor, so the pointer back
  // is set afterwards.
  cell_->section_ = this;
}

}  // namespace engine
