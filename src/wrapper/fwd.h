#pragma once

// The classes of the wrapper by name, for headers that only point to them.
namespace wrapper {

class GfArea;
class GfAxis;
class GfBand;
class GfBandBox;
class GfBox;
class GfCalendar;
class GfCalendarAndProfileBase;
class GfChart;
class GfClient;
class GfClusterNode;
class GfCollection;
class GfCurve;
class GfDCCarrier;
class GfDCUser;
class GfDataContainer;
class GfEntries;
class GfFormat;
class GfFrame;
class GfGrid;
class GfGridAndLineBase;
class GfHighlight;
class GfInclGraphic;
class GfInterval;
class GfLayer;
class GfLayouter;
class GfLink;
class GfLinkRouter;
class GfLogicNode;
class GfNetStructure;
class GfNode;
class GfNodePhantom;
class GfObject;
class GfObjectContainer;
class GfPageLayout;
class GfPane;
class GfPhantom;
class GfPosition;
class GfPrinter;
class GfProfile;
class GfProject;
class GfRect;
class GfRibbon;
class GfScale;
class GfSection;
class GfSelector;
class GfStructure;
class GfSymbol;
class GfSystem;
class GfTableFormat;
class GfTime;
class GfValueLine;
class GfView;
class GfgsClient;
class GfgsLink;
class GfgsNode;
class GfgsProject;
class GfgsScheduler;

}  // namespace wrapper
