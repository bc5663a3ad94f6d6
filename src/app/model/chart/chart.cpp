/*
 * Builds and ends the parts that each chart has, and passes on what belongs to its project and the
 * global data holder. The constructor makes only the engine's chart. createMembers() needs bar(),
 * which is pure virtual, so a derived class has to call it once it can answer that. It calls
 * destroyMembers() while bar() still works.
 */
#include "app/model/chart/chart.h"

#include "app/appearance/links/link_appearance.h"
#include "app/elements/engine_context.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "wrapper/chart.h"

namespace app {

RyChart::RyChart(RyMultiProject& project)
    : project_(project), gfChart_(std::make_unique<GfBarChart>(project)) {}

// Defined here because the header only declares the members' classes, and destroying a unique_ptr
// needs the complete type.
RyChart::~RyChart() = default;

void RyChart::createMembers() {
  updates_ = std::make_unique<UpdateSuspension>(bar());
  decoration_ = std::make_unique<ChartDecoration>(bar());
  nodes_ = std::make_unique<NodeCollections>(bar());
  markedField_ = std::make_unique<MarkedField>(bar());
  selection_ = std::make_unique<Selection>(bar());
  links_ = std::make_unique<ChartLinks>(bar());
}

void RyChart::createLinkAppearanceHandler(KlBAIniFile& ini) {
  linkAppearances_ = std::make_unique<RyLinkAppearanceHandler>(getGlobalDataHolder());
  linkAppearances_->readSettings(ini);
}

// Goes backwards through the order of creation. updates_ is left to the destructor and so outlives
// the others. The accessors of the reset members must not be used afterwards.
void RyChart::destroyMembers() {
  linkAppearances_.reset();
  links_.reset();
  selection_.reset();
  markedField_.reset();
  nodes_.reset();
  decoration_.reset();
}

// Needs the handler from createLinkAppearanceHandler(), so it has to run before destroyMembers().
void RyChart::writeSettings(KlBAIniFile& ini) { linkAppearances_->writeSettings(ini); }

GfProject& RyChart::getGfProject() const { return project_; }
RyGlobalDataHolder& RyChart::getGlobalDataHolder() const { return project_.getGlobalDataHolder(); }
RyClient& RyChart::getClient() const { return getGlobalDataHolder().getGfClient(); }
ChartView* RyChart::getView() const { return project_.getView(); }
RyLayoutAttributesData& RyChart::getLayoutAttributesData() const {
  return project_.getLayoutAttributesData();
}
RyParameterData& RyChart::getParameterData() const { return project_.getParameterData(); }
RyInterface& RyChart::getInterface() const { return project_.getInterface(); }
RyFormatsHighlights& RyChart::getFormatsHighlights() const {
  return project_.getFormatsHighlights();
}

EngineContext RyChart::context() {
  return {getGlobalDataHolder(),    getClient(), project_, *gfChart_, getFormatsHighlights(),
          project_.getMapHandler(), bar()};
}

}  // namespace app
