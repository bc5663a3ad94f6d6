/*
 * Connects the properties of the info window with the layout attributes of the chart. A handle is
 * bound to the control and to no object of its own, so all handles from one control show the same
 * settings. Flags, output formats and the reference date each have a small value type that reads
 * and writes them, and the last two also prepare a value before it is written.
 */
#include "gantt/info_window.h"

#include "app/base/dates/date_format.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/layout_attributes.h"
#include "control/base/date_formats.h"
#include "control/base/property.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

using Layout = RyLayoutAttributesData;

Layout& infoSettingsOf(Binding& bound) { return bound.chart().getLayoutAttributesData(); }

struct InfoFlag {
  using Bound = Binding;
  bool (Layout::*get)() const;
  void (Layout::*set)(bool);

  bool read(Bound& bound) const { return (infoSettingsOf(bound).*get)(); }
  void write(Bound& bound, bool on) const { (infoSettingsOf(bound).*set)(on); }
};

struct InfoFormat {
  using Bound = Binding;
  // Tells the four output formats apart, so that one type serves them all.
  InfoWindowText which;

  std::string prepare(Bound&, const std::string& format) const {
    const Text text = fromUtf8(format);
    // The changed text of a duration is used for this check only. What is returned, and so stored,
    // is the format as the caller gave it, so that it reads back the same.
    checkShownDates(which == InfoWindowText::duration ? KlBATool::withPlainWords(text) : text);
    return format;
  }
  std::string read(Bound& bound) const {
    return toUtf8(infoSettingsOf(bound).getInfoWindowOutputFormat(which));
  }
  void write(Bound& bound, const std::string& format) const {
    infoSettingsOf(bound).setInfoWindowOutputFormat(which, fromUtf8(format));
  }
};

struct InfoReferenceDate {
  using Bound = Binding;

  DateTime prepare(Bound& bound, DateTime date) const {
    // What goes on to write is the result of withinTimeBase, which needn't be the date that the
    // caller passed.
    return withinTimeBase(bound.control(), date);
  }
  DateTime read(Bound& bound) const {
    // The layout keeps the date in its stored form, so read and write have to convert in opposite
    // directions.
    return fromStoredDate(infoSettingsOf(bound).getInfoWindowReferenceDate());
  }
  void write(Bound& bound, DateTime date) const {
    infoSettingsOf(bound).setInfoWindowReferenceDate(toStoredDate(date));
  }
};

}  // namespace

YcInfoWindow YcGantt::InfoWindow() const {
  return call(*this, [](ActXBaseControl& control) {
    return handleFor<YcInfoWindow>(std::make_shared<Binding>(control));
  });
}

GANTT_PROPERTY(YcInfoWindow, Visible, bool,
               Property{InfoFlag{&Layout::getBarShowInfoWindow, &Layout::setBarShowInfoWindow}})
GANTT_PROPERTY(YcInfoWindow, OutputFormatForStartDate, std::string,
               Property{InfoFormat{InfoWindowText::startDate}})
GANTT_PROPERTY(YcInfoWindow, OutputFormatForEndDate, std::string,
               Property{InfoFormat{InfoWindowText::endDate}})
GANTT_PROPERTY(YcInfoWindow, OutputFormatForCenterDate, std::string,
               Property{InfoFormat{InfoWindowText::centerDate}})
GANTT_PROPERTY(YcInfoWindow, OutputFormatForDuration, std::string,
               Property{InfoFormat{InfoWindowText::duration}})
GANTT_PROPERTY(YcInfoWindow, ReferenceDate, DateTime, Property{InfoReferenceDate{}})
GANTT_PROPERTY(YcInfoWindow, UseReferenceDate, bool,
               Property{InfoFlag{&Layout::getInfoWindowUseReferenceDate,
                                 &Layout::setInfoWindowUseReferenceDate}})

}  // namespace gantt
