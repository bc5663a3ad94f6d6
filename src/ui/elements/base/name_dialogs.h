#pragma once

#include "app/elements/handler.h"
#include "ui/elements/base/edit_context.h"

// Where elements may be templates, the user is asked for the name of a new one before it is made.
namespace ui {

class RyAddOrCopyElementDialog : public KlBADialog {
 public:
  // The lists that a new name is checked against.
  struct Lists {
    const app::KlBAListItemObList& own;
    const app::KlBAListItemObList& templates;
  };

  const Text& getName() const { return name_; }

 protected:
  RyAddOrCopyElementDialog(const EditContext& context, const Lists& lists, int caption, DialogId id,
                           Text name);
  bool isNewName() const;  // else the user has been told why
  bool refuse(int textId) const;

  const EditContext& editing_;
  Lists lists_;
  Text name_;
};

class RyCopyDialog final : public RyAddOrCopyElementDialog {
 public:
  RyCopyDialog(const EditContext& context, const Lists& lists, Text source, Text name);

 private:
  Layout content() override;
  std::vector<Layout> buttons() override;
  bool commit() override { return isNewName(); }

  Text source_;
};

// A template can be taken instead.
class RyAddElementDialog final : public RyAddOrCopyElementDialog {
 public:
  RyAddElementDialog(const EditContext& context, const Lists& lists, Text name);
  const app::RyAttribute* getTemplate() const;  // null: a new element

 private:
  Layout content() override;
  bool commit() override;

  int isNew_;  // 0 or 1, as the buttons count
  int template_ = -1;
};

}  // namespace ui
