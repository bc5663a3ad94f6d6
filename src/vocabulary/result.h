#pragma once

namespace vocabulary {

// What a call of the C interface answers, and the code of a KlError.
// clang-format off
struct Result {
  static constexpr int ok = 0;
  static constexpr int unknownHandle = 1;  // the handle names nothing
  static constexpr int wrongObject = 2;  // the handle names nothing, or an object of another kind
  static constexpr int foreignObject = 3;  // the object belongs to another chart or project
  static constexpr int unknownAttribute = 4;  // or the operation
  static constexpr int outOfRange = 5;
  static constexpr int emptyText = 6;
  static constexpr int bufferTooSmall = 7;
  static constexpr int unknownMode = 8;
  static constexpr int notSupported = 10;  // no longer available
  static constexpr int wrongClass = 11;
  static constexpr int notFound = 12;  // not in the table or list
  static constexpr int stillInUse = 13;  // the object is not deleted
  static constexpr int unsuitableObject = 14;  // the command does not work on such an object
  static constexpr int noFormat = 17;  // none of its own
  static constexpr int idTaken = 21;
  static constexpr int noSystem = 22;  // there is no client at all
  static constexpr int tableExists = 23;  // its kind cannot be changed any more
  static constexpr int idsAreChosen = 25;  // the table chooses the IDs of its objects
  static constexpr int noResultPointer = 30;
  static constexpr int notAvailable = 32;  // not for this object, or not in this form
  static constexpr int unknownClient = 50;
  static constexpr int cancelled = 51;  // by the application; no error handler sees it
  static constexpr int unknownProject = 60;
  static constexpr int nothingToPaste = 61;
  static constexpr int notOnClipboard = 62;  // the node lies in the project's tree
  static constexpr int unknownDictionaryKind = 70;
  static constexpr int unknownDictionary = 71;
  static constexpr int emptyKey = 72;
  static constexpr int unknownKey = 73;
  static constexpr int unknownChartKind = 80;
  static constexpr int noChart = 81;
  static constexpr int notATree = 82;  // the chart or structure is of another kind
  static constexpr int unknownView = 90;
  static constexpr int wrongViewKind = 103;
  static constexpr int badNodeKind = 110;
  static constexpr int nodeNotInChart = 111;
  static constexpr int nodeInTreeAlready = 113;
  static constexpr int badInsertMode = 114;
  static constexpr int nodeAboveItself = 116;  // the node would become its own ancestor
  static constexpr int targetNotInTree = 119;
  static constexpr int nodeNotPlaced = 120;
  static constexpr int unknownNode = 121;
  static constexpr int noBarNode = 122;  // the node is not shown as a bar
  static constexpr int noParent = 123;
  static constexpr int unknownDataContainerKind = 140;
  static constexpr int noDataContainer = 141;
  static constexpr int badIndex = 146;
  static constexpr int notStored = 147;  // the data container does not keep its entries
  static constexpr int noBand = 152;  // the position names no band
  static constexpr int cellOccupied = 154;  // no error handler sees it
  static constexpr int wrongFormatKind = 170;
  static constexpr int linkHasNoFormat = 171;
  static constexpr int unknownField = 174;
  static constexpr int noHighlight = 186;
  static constexpr int boxNotPlaced = 191;
  static constexpr int noLinkChannel = 197;  // the position lies in bands that links cannot use
  static constexpr int badLinkKind = 210;  // or a link of the tree is missing
  static constexpr int missesLink = 211;  // the point lies on no part of it
  static constexpr int unknownLink = 213;
  static constexpr int linkNotShown = 214;
  static constexpr int linkRefused = 215;  // the structure cannot take the link
  static constexpr int wrongCollectionKind = 230;
  static constexpr int unknownCollection = 231;
  static constexpr int unknownSelectorKind = 240;
  static constexpr int unknownSelector = 241;
  static constexpr int badSelectorSource = 242;
  static constexpr int badCriterion = 243;  // the selector cannot take that from its source
  static constexpr int nothingLoaded = 263;  // the file lacks what was asked for
  static constexpr int otherKindOfTable = 264;
  static constexpr int unknownLayouter = 291;
  static constexpr int noFrame = 300;
  static constexpr int unknownStructure = 310;
  static constexpr int badStructureKind = 311;
  static constexpr int noTimeAxis = 350;
  static constexpr int unknownAxis = 353;
  static constexpr int unknownSection = 360;
  static constexpr int sectionNotInScale = 364;
  static constexpr int unknownLayer = 380;
  static constexpr int noTimeBand = 381;  // a bar needs a time band as its column
  static constexpr int unknownLayerKind = 382;
  static constexpr int unknownCalendar = 390;
  static constexpr int noReferenceTime = 402;
  static constexpr int unknownPrinter = 410;
  static constexpr int noID = 430;  // the object's table has no number or name for it
  static constexpr int invalidHandle = 453;
  static constexpr int unknownProfile = 500;
  static constexpr int unknownProfileKind = 501;
  static constexpr int unknownInterval = 510;
  static constexpr int unknownTime = 520;
  static constexpr int noTime = 521;  // a time object or moment is missing
  static constexpr int badDateText = 522;
  static constexpr int wrongTimeKind = 523;
  static constexpr int noSeconds = 524;
  static constexpr int outOfMemory = 604;  // or out of disk space
  static constexpr int unknownSymbolKind = 630;
  static constexpr int unknownSymbol = 631;
  static constexpr int symbolFull = 632;
  static constexpr int unknownGraphic = 640;
  static constexpr int notAttached = 652;
  static constexpr int notDetached = 653;
  static constexpr int unknownBundle = 660;
  static constexpr int bundleNotShown = 661;
  static constexpr int scheduleHasCycle = 680;
  static constexpr int scheduleHasNoStart = 681;
  static constexpr int notImplemented = 1004;
};
// clang-format on

}  // namespace vocabulary
