#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/ui/controls/theme.h"
#include "platform/ui/controls/value.h"

namespace controls {

class Desktop;
class TopWindow;

struct ToolTip {
  Text text;
  std::shared_ptr<const platform::Bitmap> picture = {};  // in the place of the text
};

// A rectangle in a window, which paints itself and takes input. It has no pixels of its own and
// nothing to invalidate: after each input the desktop refreshes and arranges all controls, and
// paints them when somebody wants the picture.
//
// Hooks may open dialogs, and remove any control: it is freed when the input has been worked off.
class Control {
 public:
  Control() = default;
  virtual ~Control();
  Control(const Control&) = delete;
  Control& operator=(const Control&) = delete;

  // ---- What its description says

  Text caption;  // may have a mnemonic. That of a field is the one of its label.
  Text toolTip;
  Text keys;           // that do the same, such as "Ins"; its tool tip tells them
  int suppliedId = 0;  // under which the application may replace the caption; 0 for none
  bool grows = false;  // takes a share of the room that is left
  std::function<bool()> enabledIf;
  std::function<bool()> shownIf;
  std::function<void()> onChange;  // after the user has changed its value

  // ---- Its place

  Control* parent() const { return parent_; }
  const std::vector<std::shared_ptr<Control>>& children() const { return children_; }
  // Their order is that of painting and of the Tab key.
  void add(std::shared_ptr<Control> child);
  void add(Control& member);  // one that somebody else owns; it leaves when it ends
  void remove(Control& child);
  bool contains(const Control& other) const;  // also itself
  // Itself and all that it contains, in their order.
  std::vector<Control*> descendants();

  TopWindow* window();       // null outside of one
  Desktop* desktop() const;  // null while its window is closed
  const Theme& theme() const;
  bool isMirrored() const;  // for right-to-left languages
  int widest() const;       // that a dialog's content can be on this screen

  const Rect& bounds() const { return bounds_; }  // in its parent
  Rect area() const { return {0, 0, bounds_.width, bounds_.height}; }
  Rect boundsOnDesktop() const;
  void setBounds(const Rect& bounds);  // and arranges its children

  // ---- Its state. The first two ask the parents as well.

  bool isShown() const;
  bool isEnabled() const;
  bool isWanted() const { return !shownIf || shownIf(); }  // else a layout leaves no room for it
  bool hasFocus() const;
  bool isHovered() const;
  void focus();  // and has its parents bring it into sight

  // ---- Hooks. Points count from its own corner.

  virtual Size naturalSize() const { return {}; }
  virtual void paint(Graphics&) {}      // under its children; all are clipped to its area
  virtual void paintOver(Graphics&) {}  // over them
  virtual void refresh() {}             // reads its value again, unless the user is typing

  virtual bool takesFocus() const { return false; }
  virtual bool takesFocusByClick() const { return takesFocus(); }
  virtual void focusChanged(bool /*has*/) {}
  virtual void childLostFocus() {}  // after the child has heard of it

  // After a press it gets all moves up to the release.
  virtual void press(const Input&) {}
  virtual void doubleClick(const Input& input) { press(input); }
  virtual void move(const Input&) {}
  virtual void release(const Input&) {}
  virtual void cancelPress() {}  // there will be no release
  virtual void rightClick(const Input&) {}
  // These four go on to the parent after false.
  virtual bool wheel(const Input&) { return false; }
  virtual bool keyDown(const Input&) { return false; }
  virtual bool keyUp(const Input&) { return false; }
  virtual bool type(TextView) { return false; }

  virtual void activate() { focus(); }  // by its mnemonic
  // The one that goes by its caption: the field of a label, the list of a group.
  virtual Control* named() const { return nullptr; }
  virtual Text shownValue() const { return {}; }  // for who can't see it
  virtual ToolTip toolTipAt(Point) {
    return {keys.empty() ? toolTip : toolTip + u" (" + keys + u')'};
  }
  virtual const char* cursorAt(Point) const { return "default"; }  // a name of CSS

  // Writes what the user has typed. A refused text stays.
  virtual Refusal store() { return {}; }
  virtual bool isTouched() const { return false; }  // there is something to store

 protected:
  virtual void arrange() {}  // places its children
  virtual bool shows(const Control& /*child*/) const { return true; }
  virtual void reveal(Control& /*child*/) {}

  // From a place as it is for left-to-right languages to the real one.
  Rect mirrored(const Rect& place) const;
  Point mirrored(Point place) const { return {mirrored({place.x, 0, 1, 1}).x, place.y}; }
  TextStyle textStyle(Align align = Align::near) const;  // grey while it is disabled
  void changed();  // calls `onChange`, its own and then those of its parents

 private:
  friend class Desktop;

  Control* parent_ = nullptr;
  std::vector<std::shared_ptr<Control>> children_;
  Desktop* desktop_ = nullptr;  // of an open window
  Rect bounds_;
};

// A control without a parent, which lies on the desktop while it is open.
class TopWindow : public Control {
 public:
  bool rightToLeft = false;

  bool isOpen() const { return desktop() != nullptr; }

  // Else the keys go on to where they went before, as with the open list of a combo box.
  virtual bool takesKeys() const { return true; }
  // A press has hit a window below it, or none. True keeps it from that window.
  virtual bool pressedBeside(Point /*onDesktop*/) { return false; }
  // Its controls have been refreshed, and are to be arranged.
  virtual void adjustBounds() { setBounds(bounds()); }
  // A modal window is about to open over it.
  virtual void interrupt() {}
  // Stores all that was typed, before a button acts. After false it must not.
  virtual bool storeAll() { return true; }

  void focusNext(bool backwards = false);  // round and round
  // The control that had the focus is hidden or disabled now.
  virtual void passFocusOn() { focusNext(); }

 protected:
  bool keyDown(const Input& input) override;  // Tab and the mnemonics
};

}  // namespace controls
