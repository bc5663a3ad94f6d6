#pragma once

#include <memory>
#include <vector>

#include "ui/controls/dialog/dialog.h"

namespace ui {

// A value of a live object, whose change waits.
template <class T>
class Staged : public Value<T> {
 public:
  explicit Staged(Value<T> live) : live_(live) {
    this->get = [live, held = held_] { return *held ? **held : live.get(); };
    this->set = [held = held_](const T& to) { *held = to; };
  }

  bool changed() const { return *held_ && **held_ != live_.get(); }
  void write() const {
    if (changed()) live_.set(T(**held_));
    drop();
  }
  void drop() const { held_->reset(); }

 private:
  Value<T> live_;
  std::shared_ptr<std::optional<T>> held_ = std::make_shared<std::optional<T>>();
};

// One page of a sheet. It edits the live objects of the chart, so its values are staged until the
// sheet applies them: first all pages are checked, and then all are written.
class KlBABasePPGDialog {
 public:
  KlBABasePPGDialog(TextView caption, DialogId helpId) : caption_(caption), helpId_(helpId) {}
  virtual ~KlBABasePPGDialog() = default;

  const Text& caption() const { return caption_; }
  DialogId helpId() const { return helpId_; }

  virtual Layout content() = 0;
  virtual bool isModified() const;
  virtual Refusal validate() { return {}; }
  virtual void apply();  // in the order of their staging

 protected:
  template <class T>
  Staged<T> staged(Value<T> live) {
    const Staged<T> one(std::move(live));
    staged_.push_back({[one] { return one.changed(); }, [one] { one.write(); }});
    return one;
  }

 private:
  struct AnyStaged {
    std::function<bool()> changed;
    std::function<void()> write;
  };

  Text caption_;
  DialogId helpId_;
  std::vector<AnyStaged> staged_;
};

}  // namespace ui
