/*
 * Describes link appearances as an element kind whose columns cover the filter on relations, the
 * layers at both ends, the line, the port symbols and the routing. It supplies columns only, with
 * no edit function or marks.
 */
#include "ui/elements/links/link_appearances.h"

#include "app/appearance/links/link_appearance.h"
#include "app/chart_types.h"
#include "ui/elements/base/usual_columns.h"

namespace ui {
namespace {

using Link = app::RyLinkAppearance;

enum Texts {
  kRoutingTypes = 10624,
};

// Serves the accessor of the routing column and also its "<not specified>" choice. Both must use
// the same text, or a link without routing would match no choice.
constexpr TextView kNoRouting = u"-1";

Columns<Link> columns(RyEditorHelper& list) {
  using In = Column<Link>;
  using app::ElementType;
  EditContext& context = list.context();
  // The added choice has an empty name, so either end can be left without a layer. Both layer
  // columns use this one list.
  const Choices<Text> layers = context.names(ElementType::layer).with(u"<not specified>", {});
  const auto filter = text(Link::kFilterName, app::kAlways);
  return {
      In::check(u"Visible", yesNo(Link::kVisible)),
      filterColumn<Link>(context, filter,
                         context.filterNames(app::TableKind::relation, EditContext::Never::leftOut),
                         app::TableKind::relation)
          .width(120),
      In::choice(u"Predecessor layer", text(Link::kPrePortLayerName), layers).width(110),
      In::choice(u"Successor layer", text(Link::kSucPortLayerName), layers).width(110),
      In::line(u"Line type", [](Link& link) { return link.getHighlight(); }).width(90),
      In::symbol(u"Pre port symbol", number(Link::kPrePortSymbol), ColumnKind::predecessorSymbol),
      In::symbol(u"Suc port symbol", number(Link::kSucPortSymbol), ColumnKind::successorSymbol),
      In::choice(u"Routing type", text(Link::kRoutingType, kNoRouting),
                 textChoices(kRoutingTypes).with(u"<not specified>", Text(kNoRouting)))
          .width(150),
  };
}

}  // namespace

ElementKind linkAppearances() {
  return {.type = app::ElementType::linkAppearance, .columns = columnsOf<Link>(columns)};
}

}  // namespace ui
