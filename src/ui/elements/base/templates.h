#pragma once

#include <unordered_set>

#include "app/elements/handler.h"
#include "ui/elements/base/edit_context.h"

namespace ui {

// Elements with nobody behind them: no chart knows the list. They are made as another list makes
// its own.
class DetachedList final : public app::RyHandler {
 public:
  explicit DetachedList(const app::RyHandler& like);
  static std::unique_ptr<DetachedList> copyOf(const app::RyHandler& source);

  std::unique_ptr<app::RyAttribute> newElement() const override { return like_.newElement(); }
  std::unique_ptr<app::RyAttribute> cloneElement(const app::RyAttribute& source) const override {
    return like_.cloneElement(source);
  }
  std::unique_ptr<app::RyAttribute> newElementWithDefaults(app::TextView name,
                                                           int subType) const override {
    return like_.newElementWithDefaults(name, subType);
  }
  std::unique_ptr<app::RyAttribute> cloneElementNamed(const app::RyAttribute& source,
                                                      app::TextView name) const override {
    return like_.cloneElementNamed(source, name);
  }

 private:
  const app::RyHandler& like_;
};

// The elements of one kind in the application's configuration file. With "UseIFTComponents" a user
// takes them from there, and can put others into it.
class Templates {
 public:
  // For the working copy of such a list. Null without that setting, and without the file.
  static std::unique_ptr<Templates> open(const EditContext& context, const app::RyHandler& list);

  const app::KlBAListItemObList& elements() const { return templates_.getElementList(); }

  const app::RyAttribute* find(app::TextView name) const;  // whatever its case; null without one

  // Whether the element is kept in the file too, which is written in the end.
  bool isTemplate(const app::RyAttribute& element) const { return kept_.contains(&element); }
  void setTemplate(const app::RyAttribute& element, bool isTemplate);
  void replaced(const app::RyAttribute& element, const app::RyAttribute& by);
  bool isWritten(const app::RyHandler& list) const;  // the file holds all that it is to hold
  void write(const app::RyHandler& list);

 private:
  Templates(Text file, const app::RyHandler& list);

  Text file_;
  DetachedList templates_;
  std::unordered_set<const app::RyAttribute*> kept_;
};

}  // namespace ui
