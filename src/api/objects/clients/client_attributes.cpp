/*
 * Reads and writes the attributes of a client through a chain of tables: the client's own rows
 * lead on to the chart defaults, these to the graphics settings, and those to the base attributes.
 * A table that works on a service has a `before` that makes this service the object of the call,
 * so its rows can take it directly. The exported functions at the end pack a value, text or
 * pointer into a Call and pass it to the head of the chain. They act on the client named as
 * target, which need not be the calling one.
 */
#include "api/objects/clients/client_attributes.h"

#include "canvas/font.h"
#include "canvas/graphics_system.h"
#include "canvas/pictures/free_object.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/data/supplied_data.h"
#include "engine/core/project/project_system.h"
#include "engine/formats/format_system.h"
#include "engine/netchart/net/net_chart.h"
#include "foundation/core/rounding.h"
#include "vocabulary/drawing.h"

namespace api {
namespace {

// Makes a font of the fixed size 12 for the given face and returns its height in ten-thousandths
// of a pixel. With a height of 3 and a pixel size of 0.125 the quotient is 24 and the result
// 240000. Digits beyond the fourth decimal are cut off, not rounded.
int32_t fontHeightOf(KlTGISystem& graphics, std::u16string_view face) {
  const KlFont font(&graphics, Color::black, 12, face);
  return truncToInt32(font.getHeightWd() / graphics.getPixelSizeWd().y * 10000);
}

// A setting that is a plain field is given as one value row. Where setting and getting take
// different routes, as for sharesPalette, two rows carry the same attribute, and both must be
// kept.
constexpr AttributeRows kGraphicsRows = attributes({
    gets(ClientAttr::paletteColor,
         [](KlTGISystem& graphics, RangeIndex index) {
           return graphics.getColorAtIndex(index.value).getARGBValue();
         }),
    gets(ClientAttr::findColor,
         [](KlTGISystem& graphics, RangeIndex start, uint32_t argb) {
           // This is a getter that goes through findOrAddColor, so asking for a color may change
           // the palette.
           return graphics.findOrAddColor(KlColor(argb), start.value);
         }),
    gets<&KlTGISystem::getPaletteSize>(ClientAttr::paletteSize),
    sets<&KlTGISystem::sharePalette>(ClientAttr::sharesPalette),
    gets(ClientAttr::sharesPalette,
         [](KlTGISystem& graphics) { return graphics.getPaletteSharing() != 0; }),

    value<&KlTGISystem::setScreenDiagonal, &KlTGISystem::getScreenDiagonal>(
        ClientAttr::screenDiagonal),
    gets(ClientAttr::pixelHeight,
         [](KlTGISystem& graphics) { return truncToInt32(graphics.getPixelSizeWd().y); }),
    value<&KlTGISystem::rightToLeftSetting>(ClientAttr::rightToLeft),
    value<&KlTGISystem::cornerRadius>(ClientAttr::cornerRadius),
    value<&KlTGISystem::gradientDarkening>(ClientAttr::gradientDarkening),
    value<&KlTGISystem::gradientLightening>(ClientAttr::gradientLightening),

    value<&KlTGISystem::setCodePage, &KlTGISystem::getCodePage>(ClientAttr::codePage),
    value<&KlTGISystem::lineSpacingFonts>(ClientAttr::lineSpacingFonts),
    value<&KlTGISystem::exactFontHeights>(ClientAttr::exactFontHeights),
    value<&KlTGISystem::antialiasedTexts>(ClientAttr::antialiasedTexts),
    gets<fontHeightOf>(ClientAttr::fontHeight),
});
// The base table has a toService of its own. That works because toService takes the service from
// call.system and not from call.object, so it does not matter which object an earlier table has
// put there.
constexpr Attributes kGraphics{
    .rows = kGraphicsRows, .base = &kClientBaseAttributes, .before = toService<KlTGISystem>};

enum ChartEffect { kRepaintCharts = 1 };

// The defaults are shared by the charts of one system, so all of them are invalidated. The effect
// is compared as a whole and not bit by bit: a second effect of 2 combined with this one would
// arrive as 3 and repaint nothing, so it would need a test of its own.
void afterChartDefault(Call& call, uint32_t effect) {
  if (effect != kRepaintCharts) return;
  for (YcChart* chart : YcChartSystem::of(&call.system).getCharts()) chart->invalidateAll();
}

// The next two move what lies in charts: other settings may change at any time.
void setLayoutOfAllCharts(YcChartSystem& charts, bool on) {
  // Refused while the client is being asked something, since the charts would change under the
  // operation that asks. The check comes before any change, so a refusal leaves the default and
  // the charts as they were.
  if (YcCmdSystem::of(&charts).asksClient) refuse(Result::stillInUse);
  // The default and the existing charts are set together, because the getter for layoutOn looks at
  // the default alone and would otherwise disagree with the charts.
  charts.defaults.layoutOn = on;
  for (YcChart* chart : charts.getCharts()) chart->setLayoutState(on);
}

// The cast to MainFlow checks nothing. It relies on the oneOf of the netOrientation row, which
// names leftToRight and topToBottom as the permitted values.
void setFlowOfNets(YcChartSystem& charts, int flow) {
  if (YcCmdSystem::of(&charts).asksClient) refuse(Result::stillInUse);
  setDefaultFlow(charts, MainFlow{flow});
}

// Gives an attribute that is read from and written to one field of the defaults, with no effect on
// charts already painted.
template <auto setting>
constexpr Attribute chartDefault(const auto& name) {
  return member<&YcChartSystem::defaults, setting>(name);
}
// For defaults that show in a painted chart. The effect given here is what afterChartDefault waits
// for, so a visible setting declared with chartDefault instead would leave old pictures standing.
template <auto setting>
constexpr Attribute shownDefault(const auto& name) {
  return chartDefault<setting>(name).then(kRepaintCharts);
}
// Callbacks, and the data handed to them, are stored without any repaint.
template <auto function>
constexpr Attribute chartCallback(const auto& name) {
  return member<&YcChartSystem::callbacks, function>(name);
}

// Layout, link corners and net orientation have separate rows for setting, because their setters
// do more than store a number; their getters read the plain default. The limits differ by meaning:
// a joinMarkSize of 0 is within range, while linkTrackWidth and portSymbolSize start at 1.
// joinMark translates between the public constants and a bool, none being false and point being
// true.
constexpr AttributeRows kChartDefaultRows = attributes({
    sets<setLayoutOfAllCharts>(ClientAttr::layoutOn).onOff(),
    gets(ClientAttr::layoutOn, [](YcChartSystem& charts) { return charts.defaults.layoutOn; }),
    sets<&YcChartSystem::setDefaultRoutingMode>(ClientAttr::linkCorners)
        .in<LinkCorners::rightAngled, LinkCorners::rounded>()
        .then(kRepaintCharts),
    gets(ClientAttr::linkCorners,
         [](YcChartSystem& charts) { return charts.defaults.linkCorners; }),
    shownDefault<&ChartDefaults::marksJoins>(ClientAttr::joinMark)
        .map<JoinMark::none, false, JoinMark::point, true>()
        .othersIgnored(),
    shownDefault<&ChartDefaults::joinMarkSize>(ClientAttr::joinMarkSize)
        .atLeast<0>()
        .othersIgnored(),
    shownDefault<&ChartDefaults::linkTrackWidth>(ClientAttr::linkTrackWidth).atLeast<1>(),
    shownDefault<&ChartDefaults::portSymbolSize>(ClientAttr::portSymbolSize).atLeast<1>(),
    shownDefault<&ChartDefaults::markingColor>(ClientAttr::markingColor).atLeast<0>(),
    shownDefault<&ChartDefaults::secondMarkingColor>(ClientAttr::secondMarkingColor).atLeast<0>(),
    shownDefault<&ChartDefaults::markingLineColor>(ClientAttr::markingLineColor).atLeast<0>(),
    shownDefault<&ChartDefaults::dropsLeastHalfWidth>(ClientAttr::dropsLeastBandWidth).onOff(),
    shownDefault<&ChartDefaults::hidesEmptyColumns>(ClientAttr::hidesEmptyColumns).onOff(),
    chartDefault<&ChartDefaults::overlapBarsCountTexts>(ClientAttr::overlapBarsCountTexts).onOff(),
    chartDefault<&ChartDefaults::rowOverlapsCountTexts>(ClientAttr::rowOverlapsCountTexts).onOff(),
    chartDefault<&ChartDefaults::ticksInFontColor>(ClientAttr::ticksInFontColor),
    chartDefault<&ChartDefaults::outputRepaintsWhole>(ClientAttr::outputRepaintsWhole),
    chartDefault<&ChartDefaults::phantomXorMode>(ClientAttr::phantomDrawing),
    sets<setFlowOfNets>(ClientAttr::netOrientation)
        .oneOf<MainFlow::leftToRight, MainFlow::topToBottom>(),
    gets(ClientAttr::netOrientation,
         [](YcChartSystem& charts) { return int{charts.defaults.netOrientation}; }),
    chartDefault<&ChartDefaults::stored4>(ClientAttr::stored4).in<1, 2>(),
    chartDefault<&ChartDefaults::stored1046>(ClientAttr::stored1046),
    sets(ClientAttr::cancelOutput, [](YcChartSystem& charts) { charts.setCancelOutput(true); }),
    gets<&YcChartSystem::isOutputCancelled>(ClientAttr::isOutputCancelled),

    chartCallback<&ChartCallbacks::progress>(ClientAttr::pageProgressCallback),
    chartCallback<&ChartCallbacks::queryCancel>(ClientAttr::cancelPageCallback),
    chartCallback<&ChartCallbacks::queryCancelData>(ClientAttr::cancelPageData),
    chartCallback<&ChartCallbacks::rankTitle>(ClientAttr::rankTitleCallback),
    chartCallback<&ChartCallbacks::extentChanged>(ClientAttr::extentCallback),
    chartCallback<&ChartCallbacks::draw>(ClientAttr::drawCallback),
    chartCallback<&ChartCallbacks::drawScaled>(ClientAttr::scaledDrawCallback),
    chartCallback<&ChartCallbacks::drawTransformed>(ClientAttr::transformedDrawCallback),
});
// afterChartDefault finds the chart system through call.system again, so it does not depend on
// what `before` has left in call.object.
constexpr Attributes kChartDefaults{.rows = kChartDefaultRows,
                                    .base = &kGraphics,
                                    .before = toService<YcChartSystem>,
                                    .after = afterChartDefault};

// The counterpart of toService for rows whose object stays the client. Such rows can each reach a
// different service from within a single table.
template <class Service>
Service& serviceOf(YcClient& client) {
  return Service::of(&client.system());
}
// Reaches a field of the project system starting from the client, so these rows need no table of
// their own.
template <auto setting>
constexpr Attribute ofProjects(const auto& name) {
  return member<serviceOf<YcProjectSystem>, setting>(name);
}
// The value is kept with the client and handed back on request; setting it triggers nothing else
// in this table.
template <auto setting>
constexpr Attribute onlyStored(const auto& name) {
  return member<&YcClient::stored, setting>(name);
}
// The state is a template argument, so that each of the two symbols has a function of its own that
// gets<> can name.
template <bool collapsed>
KlObject* stateSymbol(YcClient& client) {
  return serviceOf<YcFormatSystem>(client).getDefaultStateSymbol(collapsed);
}

using Stored = YcClient::Stored;

// These rows take the client itself and are the head of the chain. They mix fields of several
// services with values that are merely stored. Limits such as oneOf<4, 5, 50> list single
// permitted values, whereas in<1, 2> gives the two ends of a range.
constexpr AttributeRows kClientRows = attributes({
    // Fewer can be set than read, so this one cannot share a table with the other.
    sets(ClientAttr::setPaletteColor,
         [](YcClient& client, RangeIndex index, uint32_t argb) {
           serviceOf<KlTGISystem>(client).setColorAtIndex(index.value, KlColor(argb));
         }),

    value(
        ClientAttr::minTextHeight,
        [](YcClient& client, int height) {
          serviceOf<YcFormatSystem>(client).setMinTextHeight(height);
        },
        [](YcClient& client) { return serviceOf<YcFormatSystem>(client).getMinTextHeight(); })
        .atLeast<0>(),
    member<serviceOf<YcFormatSystem>, &YcFormatSystem::spaceDistribution>(
        ClientAttr::spaceDistribution)
        .oneOf<SpaceDistribution::equal, SpaceDistribution::proportional>(),
    gets<stateSymbol<false>>(ClientAttr::expandedSymbol),
    gets<stateSymbol<true>>(ClientAttr::collapsedSymbol),

    ofProjects<&YcProjectSystem::overlapCompareMode>(ClientAttr::overlapCompareMode).in<1, 2>(),
    ofProjects<&YcProjectSystem::neighbourSearchLimit>(ClientAttr::neighbourSearchLimit),
    ofProjects<&YcProjectSystem::progressStep>(ClientAttr::layoutProgressStep),
    ofProjects<&YcProjectSystem::nodeProgress>(ClientAttr::nodeProgressCallback),
    ofProjects<&YcProjectSystem::linkProgress>(ClientAttr::linkProgressCallback),
    ofProjects<&YcProjectSystem::stopLayout>(ClientAttr::stopLayoutCallback),

    member<serviceOf<YcDCSystem>, &YcDCSystem::singleRecordCallback>(ClientAttr::entryCallback),
    member<serviceOf<YcDCSystem>, &YcDCSystem::collectionCallback>(ClientAttr::recordCallback),

    onlyStored<&Stored::graphicsCallback>(ClientAttr::graphicsCallback),
    onlyStored<&Stored::remoteDoubleBuffering>(ClientAttr::remoteDoubleBuffering),
    onlyStored<&Stored::graphics15>(ClientAttr::stored15).oneOf<4, 5, 50>(),
    onlyStored<&Stored::graphics19>(ClientAttr::stored19).onOff().othersIgnored(),
    onlyStored<&Stored::scheduling23>(ClientAttr::stored23).onOff().othersIgnored(),
    onlyStored<&Stored::graphics24>(ClientAttr::stored24).onOff(),
    onlyStored<&Stored::graphics38>(ClientAttr::stored38).onOff(),
    onlyStored<&Stored::graphics1325>(ClientAttr::stored1325).onOff(),
    onlyStored<&Stored::graphics1493>(ClientAttr::stored1493),
    onlyStored<&Stored::graphics1641>(ClientAttr::stored1641),
    onlyStored<&Stored::graphics1704>(ClientAttr::stored1704),
    onlyStored<&Stored::graphics1834>(ClientAttr::stored1834),
    gets(ClientAttr::alwaysZero, [](YcClient&) { return 0; }),
    gets(ClientAttr::alwaysOne, [](YcClient&) { return 1; }),
});
// There is no `before` here, so the object passed to access must already be a YcClient. The tables
// further down replace it by their service.
constexpr Attributes kClient{.rows = kClientRows, .base = &kChartDefaults};

}  // namespace
}  // namespace api

using namespace api;

int ycSetClientAttr(YcClientId clientId, YcClientId target, int32_t attribute, int32_t value,
                    YcText text) {
  return command(apart(__func__), clientId, {target, attribute, value, text}, [&](YcClient&) {
    // Looked up inside the command. The client that the lambda receives is the caller and stays
    // unnamed, so that it cannot be mistaken for the target.
    YcClient& client = clientOf(target);
    // The Call must carry the system of the target, because toService fetches the services from
    // it. With the caller's system, the rows of the lower tables would change the caller's
    // settings instead.
    return kClient.access(client, Call::toSet(client.system(), attribute, value, text));
  });
}

int ycGetClientAttr(YcClientId clientId, YcClientId target, int32_t attribute, int32_t* value,
                    int32_t size, char16_t* buffer) {
  // Declared outside the lambda because the argument list holds its address as well, so it has to
  // last until the query has returned.
  const Outputs outputs{value, {size, buffer}};
  return query(blind(__func__), clientId, {target, attribute, &outputs}, [&](YcClient&) {
    YcClient& client = clientOf(target);
    return kClient.access(client, Call::toGet(client.system(), attribute, outputs));
  });
}

// Takes 64 bits so that an address fits, which the int32_t value of ycSetClientAttr could not hold
// on a 64-bit platform. The chain of tables is the same.
int ycSetClientPtrAttr(YcClientId clientId, YcClientId target, int32_t attribute, int64_t pointer) {
  return command(apart(__func__), clientId, {target, attribute, pointer}, [&](YcClient&) {
    YcClient& client = clientOf(target);
    return kClient.access(client, Call::toSetPointer(client.system(), attribute, pointer));
  });
}

int ycGetClientPtrAttr(YcClientId clientId, YcClientId target, int32_t attribute,
                       int64_t* pointer) {
  // Goes down the same chain as ycGetClientAttr; only the Call differs, delivering through a
  // 64-bit output.
  return query(blind(__func__), clientId, {target, attribute}, [&](YcClient&) {
    YcClient& client = clientOf(target);
    return kClient.access(client, Call::toGetPointer(client.system(), attribute, pointer));
  });
}
