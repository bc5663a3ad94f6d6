#include "ui/elements/base/graphics_file.h"

#include "app/base/texts/resource_text.h"
#include "platform/ui/controls/common/file_dialog.h"

namespace ui {

bool chooseGraphicsFile(const DialogContext& context, Value<Text> path) {
  const Text former = path.get();
  const std::optional<ChosenFile> chosen = chooseFile(
      context.desktop, {.folder = context.fileFolder,
                        .title = Text(u"Choose graphics file"),
                        .types = {{u"All graphics files",
                                   {u"bmp", u"gif", u"jpg", u"jpeg", u"png", u"tif", u"tiff"}}},
                        .name = former});
  if (!chosen || chosen->path.u16string() == former) return false;
  path.set(chosen->path.u16string());
  return true;
}

}  // namespace ui
