#pragma once

#include <map>
#include <string>
#include <string_view>

#include "gantt/enums/control.h"
#include "gantt/group.h"
#include "gantt/node.h"

// A chart in a web page is a picture, and a script that tells the server what the visitor does. The
// library has that script, and knows nothing of HTTP. Two routes of the application are enough: one
// answers YcGantt::WebResource, and one hands all that is posted to YcGantt::HandleRequest.
//
//   import {GanttChart} from "/gantt/gantt.js";
//   const chart = new GanttChart(document.getElementById("plan"), {url: "/chart"});
//
// A page that removes the box while it lives on calls chart.destroy() before, and so does the
// clean-up of a component of a framework. Else the chart goes on listening to the page, and stays
// in its memory.
//
// The rest of this page is for scripts of your own, which may also fetch the picture by its
// address, from HandleImageRequest.
//
// A control reads the fields that begin with its ID and a point, as "gantt.cmd" does.
//
//   cmd, in any letter case         with
//   refresh
//   click, rightclick, doubleclick  x, y, shift, control; beside a scroll bar's thumb a click turns
//   mouseldown, mouselup            a page. A drag is its press and its release, with the left
//                                   button: hence the "l".
//   drop                            x, y, shift, control, and records: what was dragged from
//                                   elsewhere into the diagram, each as a line of a data file.
//                                   They become tasks there, if visitors may create some.
//   cancel                          takes a drag back
//   paint                           leaves a drag and an open editor as they are
//   scroll                          pane, vertical, and position or lines; a page has 20 lines
//   zoom                            x, y, and lines, each a step of 10 percent; what lies there
//                                   stays there. Nothing happens unless "wheelZooms".
//   key                             key (its Windows code), shift, control. Arrows, Tab and Escape
//                                   work, F2 and F4 if configured, and with control C, X, V, Left
//                                   and Right (to the next date line); Delete is up to the page.
//   tooltip                         x, y; answers cursor and tooltip, and paints nothing: "picture"
//                                   is null. During a drag the text is that of the InfoWindow, if
//                                   it is visible.
//
// Switches are 0 or 1, and 0 when missing. Points are pixels of the picture, −32768 to 32767, at a
// pixel ratio of 100 percent.
//
// A command writes the field "value" into the cell of an open editor and closes that; but
// "tooltip", "paint", and without a value F2 and "scroll" by lines leave it open. Tab then opens it
// on the next cell of the row, and with shift on the one before.
//
// A malformed request, a value of more than 64 KiB, or a name of more than 1 KiB, throws
// YcOutOfRangeException and changes nothing.
//
// Up to seven further commands have names with a number: "gantt.cmd.2" comes with "gantt.x.2". They
// are run one after the other, and painted once.
//
// Any request may also have these. The first three are refused until the application allows them:
// see ResizingByPageAllowed and what follows it.
//
//   width, height   of the picture, up to 4096, before the command is run
//   ratio           the pixel ratio in percent; a picture has up to 21 million pixels
//   mode            select, create, link, unlink or delete
//   seen            the name of the picture that the visitor sees, empty before the first. With it
//                   the reply brings the new one itself, and "imageUrl" stays as it was.
//   page            tells apart the pages that show one control, of which it remembers 200. Each
//                   looks where it has scrolled to, and has marks of its own; when the application
//                   scrolls to a date or a node, or marks one, that is for all. While it handles a
//                   request, it finds and changes the marks of that page, and else those of the
//                   page that did something last: so what a button of the page does to the marked
//                   nodes belongs into the `action` of HandleRequest.
//                   What one has begun, a drag or an edit, is interrupted when another does
//                   something, and goes on when that page does something again itself.
//   visitor         what he copies in one page he can paste in his others; without a name, each
//                   page has a clipboard of its own
//   number          counts the requests of that page. One that comes again, as its reply has got
//                   lost, is not run again, and gets the same reply.
//
// Beside x and y, "picture" is the name of the one in which the visitor saw that point. Where
// another bar or row lies there now, the command does nothing, and "missed" tells of it: a drag is
// taken back, and after a click nothing is marked, so that no key hits what was marked before. With
// "finger" a click folds a group even if it is some pixels beside the sign.
//
// Only the process that has painted a picture knows it. These hold in each that has the plan:
//
//   there           beside x and y: the names of all "places" of the picture in which that point
//                   lies, with blanks between them
//   latest          the same for a newer picture, of which the visitor may not have become aware.
//                   Where he folds or unfolds a group, that is what he means.
//   press.x, …      beside "mouselup": all that came with its press
//   cell            beside a value: the name of the editor for which it was typed. It is written
//                   there even if the editor has gone on to another cell, or has been used by
//                   another page. With "paint", the reply tells where that cell is now.
//   former          beside a value: the text that the editor showed at first. Where the cell has
//                   got another one since, that stays, and "message" has both.
//
// The reply:
//
//   {"imageUrl": "image?SarvikSessionStateKey=gantt&id=5be1…", "width": 1000, "height": 400,
//    "panes": [{"id": 6, "x": 404, "y": 48, "width": 586, "height": 352}],
//    "scrollBars": [{"pane": 6, "vertical": true, "x": 990, "y": 48, "width": 10, "height": 352,
//                    "min": 0, "max": 3000, "page": 352, "position": 0}],
//    "splitters": [{"type": 1, "x": 400, "y": 0, "width": 4, "height": 400}],
//    "editor": {"cell": "table0 00 0:2", "column": "Task", "x": 0, "y": 78, "width": 190,
//               "height": 30, "text": "Foundations", "dataType": 1, "date": null, "align": "left",
//               "multiline": false},
//    "marked": "Foundations, 08 Mar 27, 20 Mar 27, 40", "takesLetters": true,
//    "keys": [32], "wheelZooms": false,
//    "phantom": {"x": 110, "y": 36, "width": 132, "height": 17, "pane": 6, "modificationType": 9,
//                "others": [{"x": 242, "y": 66, "width": 88, "height": 17}]},
//    "interaction": 1001, "cursor": "move", "tooltip": "", "message": "", "valueLost": false,
//    "valueRefused": false, "missed": [], "picture": "5be1…",
//    "image": {"width": 1000, "height": 400, "parts": [{"x": 0, "y": 0, "png": "iVBORw0…"}]},
//    "places": [{"name": "r17", "x": 0, "y": 48, "width": 1000, "height": 30}]}
//
// - Panes: 1 the table's caption, 2 the table, 5 the time scale, 6 the diagram, 9 and 10 the right
//   table, 15 the scale of the histograms, 16 the histograms, 17 the world view. Scroll bars count
//   in pixels.
// - A splitter's type is a YcSashType, "cursor" is a name of CSS, and "message" says why a change
//   has failed, or what was entered for a record that has been deleted meanwhile. Who refuses a
//   change as he makes it himself supplies no text for ycTXEErrTxtChangeNotAccepted, nor for
//   ycTXEErrTxtPartlyAccepted.
// - "marked" is for who can't see the picture: the row that was selected last. "takesLetters" tells
//   whether the key F2 opens an editor there, in which one can type. It is null while nothing is
//   marked, and in a chart in which nothing is edited.
// - "keys" has those of Enter, Escape, the space bar, Insert, PageUp and PageDown that do something
//   here: the space bar folds the marked group, the last two lead from what is marked to the next
//   page, and the others do what the configuration wants.
// - With InPlaceEditingOnNodesInTableEnabled, a click on a cell marks it, and the next one opens
//   its editor.
// - An editor's "date" is "2027-03-08 14:00" where the text shows that, and may be typed so.
// - "editor" is null when closed. It has no size and no text while its row is folded or its
//   column is hidden, and its "cell" is empty when the row has gone. "interaction" is null
//   without a drag.
// - A phantom counts from the corner of its pane, which is -1 for the whole picture. Its type adds
//   1 when it moves sideways, 8 when up and down, and 2, 4, 16 or 32 when its left, right, upper or
//   lower edge follows the pointer; with 64 it keeps its proportions. The others are those of the
//   bars that go along, in the same way.
// - "valueLost" tells that a value came too late: its editor had been closed, its record has gone,
//   or a dialog had opened. "valueRefused" tells that a cell has not taken it, and the message why:
//   who goes on typing names the cell beside his next value.
// - "missed" has the numbers of the commands that did nothing, as what they meant is no longer
//   where the visitor saw it.
// - "picture" is the name, and "image" all that has changed since the picture that the visitor
//   sees: PNG files in base64, and where they go, in the pixels of the whole picture, whose size it
//   tells. It is null when nothing has changed. Both come only for a request with "seen", and when
//   that is empty, also "texts": what the script says by itself, as YcTextEntrySupplying has it.
// - "places" has the panes, rows and bars of that picture, for "there". It is null while those of
//   the former one hold.
namespace gantt {

using YcRequest = std::map<std::string, std::string>;

// A file for a page.
struct YcWebResource {
  std::string_view Type;  // for the header Content-Type
  std::string_view Content;
};

// These two come with ScrollEventsEnabled, when a visitor scrolls with a bar or the wheel.
struct YcScrollingEventArgs {
  YcComponentType Component;  // the diagram, the histograms or a table
  YcScrollOrientation Orientation;
  YcScrollAction ScrollAction;
  int Position;  // where it is going, in pixels
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcScrolledEventArgs {
  YcComponentType Component;
  YcScrollOrientation Orientation;
  YcScrollAction ScrollAction;
  int Position;
};

// Comes with ToolTipTextSupplyingEventEnabled, when the pointer rests on a node or group.
struct YcToolTipTextSupplyingEventArgs {
  YcObjectType HitObjectType;
  YcNode Node;    // empty unless it is a node's bar or row; in the outline, also a parent's
  YcGroup Group;  // empty unless it is a group's
  int X;
  int Y;
  // At first the node's field that "NodeTooltipTextFieldID" names, or else the text under the
  // pointer if its cell or bar has no room for it.
  std::string Text;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;  // refusing shows none
};

}  // namespace gantt
