/*
 * Copies the look, ports, type and label placement of one chart link to another. Between links of
 * the same chart, formats and highlights are shared as they are; between charts each is swapped
 * for its counterpart from the copy map. The target's old highlights are taken off before the new
 * ones are added, so none of them mix.
 */
#include "engine/core/project/chart_link_copy.h"

#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/core/copy_map.h"
#include "engine/formats/format.h"
#include "engine/formats/highlight.h"
#include "engine/links/chart_link.h"

namespace engine {
namespace {

// The list holds references of its own, so the caller can remove highlights from the link while
// walking it. A missing or default highlight counts as none.
std::vector<Ref<YcHilite>> hilitesOf(const YcChartLink& link) {
  const YcHilite* const hilite = link.getHilite();
  if (!hilite || hilite->isDefault()) return {};
  return {hilite->getComponents().begin(), hilite->getComponents().end()};
}

}  // namespace

void copyChartLinkAttributes(const YcChartLink& source, YcChartLink& target,
                             const CopyMap* copies) {
  const auto counterpart = [&](auto* object) {
    if (source.getChart() == target.getChart()) return object;
    return copies ? copies->copyOf(object) : nullptr;
  };

  // The mark first: it comes and goes with a highlight that is among the source's.
  target.setMarkType(source.getMarkType());
  target.setVisibility(source.getVisibility());
  // In a net a format asks for an annotation, and the default type follows the flow.
  const bool inNet = target.getChart()->isNetChart();
  YcFormat* const format = inNet ? source.getOwnFormat() : source.getFormat();
  target.setFormat(counterpart(format ? format->getSharedFormat() : nullptr));
  for (const Ref<YcHilite>& old : hilitesOf(target)) target.removeHilite(old.get());
  for (const Ref<YcHilite>& hilite : hilitesOf(source)) {
    // A highlight without a counterpart is left out.
    if (YcHilite* const own = counterpart(hilite.get())) target.addHilite(own);
  }

  for (const LinkEnd end : {LinkEnd::start, LinkEnd::end}) {
    target.setPortCode(end, source.getPortCode(end));
    target.setPortFixed(end, source.isPortFixed(end));
    target.setPortSymbol(end, source.getPortSymbol(end));
  }
  target.setLinkType(inNet ? source.getOwnLinkType() : source.getLinkType());
  target.setSuppressed(source.isSuppressed());
  target.coordinateMode = source.coordinateMode;
  target.labelPoint = source.labelPoint;
  target.annotationOffsets = source.annotationOffsets;
}

}  // namespace engine
