#include "wrapper/loading.h"

#include "wrapper/appearance.h"
#include "wrapper/boxes.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/grids.h"
#include "wrapper/layouters.h"
#include "wrapper/nodes.h"
#include "wrapper/printing.h"
#include "wrapper/project.h"
#include "wrapper/scales.h"

namespace wrapper {
namespace {

using Wrapper = std::unique_ptr<GfObject>;
using Wrap = Wrapper (*)(GfClient&, Handle);

template <class T>
Wrapper as(GfClient& client, Handle handle) {
  return std::make_unique<T>(client, handle);
}

template <auto kind_, class Wrapped>
struct When {
  static constexpr auto kind = kind_;
  using Class = Wrapped;
};

// Chooses the class by what the object answers for its kind; `Base` serves for any other.
template <class Base, const auto& kindName, class... Cases>
Wrapper byKind(GfClient& client, Handle handle) {
  const auto kind = Base(client, handle).get(kindName);
  Wrap wrap = as<Base>;
  ((wrap = kind == Cases::kind ? as<typename Cases::Class> : wrap), ...);
  return wrap(client, handle);
}

Wrapper asRibbon(GfClient& client, Handle handle) {
  const RibbonKind kind = GfRibbon(client, handle).get(RibbonAttr::kind);
  if (kind == RibbonKind::grid) return as<GfRibbon>(client, handle);
  const bool numeric = kind == RibbonKind::numeric || kind == RibbonKind::numericAnnotation;
  return (numeric ? as<GfNumericRibbon> : as<GfTimeRibbon>)(client, handle);
}

Wrapper asBox(GfClient& client, Handle handle) {
  const bool free = GfBox(client, handle).get(BoxAttr::mode) == BoxMode::free;
  return (free ? as<GfBorderBox> : as<GfBandBox>)(client, handle);
}

constexpr Wrap kNodeByKind =
    byKind<GfLogicNode, NodeAttr::kind, When<NodeKind::legend, GfLegendNode>,
           When<NodeKind::cluster, GfClusterNode>>;

struct Group {
  Criterion criterion;
  Wrap wrap;
};

constexpr Group kOfProjects[] = {
    {Criterion::charts, byKind<GfChart, ChartAttr::kind, When<ChartKind::tree, GfTreeChart>,
                               When<ChartKind::net, GfNetChart>, When<ChartKind::bar, GfBarChart>,
                               When<ChartKind::parent, GfParentChart>>},
    {Criterion::nodes, kNodeByKind},
    {Criterion::dataContainers, as<GfSetDataContainer>},
    {Criterion::layouters,
     byKind<GfLayouter, LayouterAttr::kind, When<LayouterKind::linkType, GfLinkRouter>,
            When<LayouterKind::netNodes, GfNetNodeLayouter>,
            When<LayouterKind::linkOptimizer, GfLinkOptimizer>>},
    {Criterion::structures,
     byKind<GfStructure, StructureAttr::kind, When<StructureKind::tree, GfTreeStructure>,
            When<StructureKind::net, GfNetStructure>>},
    {Criterion::axes, byKind<GfAxis, AxisAttr::kind, When<AxisKind::time, GfTimeAxis>,
                             When<AxisKind::numeric, GfNumericAxis>>},
    {Criterion::times, byKind<GfTime, TimeAttr::kind, When<TimeKind::moment, GfUniqueTime>,
                              When<TimeKind::recurrent, GfRecurrentTime>>},
    {Criterion::intervals, as<GfInterval>},
    {Criterion::profiles,
     byKind<GfProfile, ProfileAttr::kind, When<ProfileKind::plain, GfIntervalProfile>,
            When<ProfileKind::year, GfYearProfile>, When<ProfileKind::week, GfWeekProfile>,
            When<ProfileKind::day, GfDayProfile>, When<ProfileKind::variable, GfVariableProfile>>},
    {Criterion::calendars, as<GfCalendar>},
    {Criterion::graphics, as<GfInclGraphic>},
    {Criterion::userSymbols, as<GfSymbol>},
};

constexpr Group kOfCharts[] = {
    {Criterion::formats,
     byKind<GfFormat, FormatAttr::kind, When<FormatKind::node, GfNodeFormat>,
            When<FormatKind::box, GfBoxFormat>, When<FormatKind::table, GfTableFormat>,
            When<FormatKind::layer, GfBarFormat>>},
    {Criterion::highlights, as<GfHighlight>},
    {Criterion::frames, byKind<GfFrame, FrameAttr::kind, When<FrameKind::plain, GfGraphicFrame>,
                               When<FrameKind::cluster, GfClusterFrame>>},
    {Criterion::scales, byKind<GfScale, ScaleAttr::kind, When<ScaleKind::time, GfTimeScale>,
                               When<ScaleKind::numeric, GfNumericScale>>},
    {Criterion::ribbons, asRibbon},
    {Criterion::layers, as<GfLayer>},
    {Criterion::valueLines, as<GfValueLine>},
    {Criterion::grids,
     byKind<GfGrid, GridAttr::kind, When<GridKind::dateLines, GfDateLineGrid>,
            When<GridKind::numericLines, GfNumericGrid>, When<GridKind::calendar, GfCalendarGrid>>},
    {Criterion::curves, as<GfCurve>},
    {Criterion::boxes, asBox},
    {Criterion::containers, as<GfObjectContainer>},
};

class Finder {
 public:
  explicit Finder(GfProject& project) : project_(project), client_(*project.getClient()) {
    client_.noteContext(GfDCUser::kContexts - 1);  // a file may use any
  }

  void wrap(Handle handle, Wrap make) {
    if (handle != 0 && !client_.getObjectByHandle(handle)) made_.push_back(make(client_, handle));
  }

  void wrapGroup(SelectorSource source, const GfObject& where, const Group& group) {
    GfObjectSelector selector(project_);
    selector.lookIn(source, &where);
    selector.select(group.criterion);
    for (const Handle handle : selector.handles()) wrap(handle, group.wrap);
  }

  void wrapChart(GfChart& chart) {
    for (const Group& group : kOfCharts) wrapGroup(SelectorSource::chart, chart, group);
    const QuietErrors quiet(client_);  // a chart need not have a page layout of its own
    wrap(chart.getCode(ChartAttr::pageLayout), as<GfPageLayout>);
  }

  void wrapProject() {
    constexpr Group links{Criterion::links, as<GfLink>};
    for (const Group& group : kOfProjects) wrapGroup(SelectorSource::project, project_, group);
    wrapGroup(SelectorSource::mainNet, project_, links);
    wrapGroup(SelectorSource::mainTree, project_, links);

    for (std::size_t i = 0, count = made_.size(); i < count; ++i) {
      GfObject* const object = made_[i].get();
      if (auto* const chart = dynamic_cast<GfChart*>(object)) wrapChart(*chart);
      if (dynamic_cast<GfStructure*>(object)) wrapGroup(SelectorSource::structure, *object, links);
      if (const auto* const axis = dynamic_cast<GfAxis*>(object)) wrapSections(*axis);
    }
  }

  Wrappers take() { return std::move(made_); }

 private:
  void wrapSections(const GfAxis& axis) {
    for (Handle section = axis.getCode(AxisAttr::firstSection); section != 0;
         section = axis.getCode(AxisAttr::nextSection)) {
      wrap(section, as<GfSection>);
    }
  }

  GfProject& project_;
  GfClient& client_;
  Wrappers made_;
};

}  // namespace

Wrappers wrapObjectsOf(GfProject& project) {
  Finder finder(project);
  finder.wrapProject();
  return finder.take();
}

Wrappers wrapObjectsOf(GfChart& chart) {
  auto* const project = dynamic_cast<GfProject*>(chart.getParent());
  if (!project) return {};
  Finder finder(*project);
  finder.wrapChart(chart);
  return finder.take();
}

}  // namespace wrapper
