/*
 * Lets the user choose a file for a path value and tells whether the path became another one. For
 * graphics, the types offered are parsed from a single filter text. A separate check gives the
 * reason why a picture's name may not be used.
 */
#include "ui/controls/pickers/graphics_file.h"

#include "app/appearance/visitor_pictures.h"
#include "app/base/files/file_tools.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/settings/global_data.h"

namespace ui {
namespace {

std::vector<FileType> graphicsFileTypes() {
  std::vector<FileType> types;
  const TextView all =
      u"All graphics files|*.bmp;*.gif;*.qmf;*.jpg;*.jpeg;*.png;*.tif;*.tiff;*.wmf;*.emf|BMP files "
      u"(*.bmp)|*.bmp|GIF files (*.gif)|*.gif|JPEG files (*.jpg;*.jpeg)|*.jpg;*.jpeg|PNG files "
      u"(*.png)|*.png|TIFF files (*.tif;*.tiff)|*.tif;*.tiff|WMF-/EMF files "
      u"(*.wmf;*.emf)|*.wmf;*.emf||";
  // Names and patterns alternate in the text, so each round takes two parts with one shared
  // position. The empty name at the closing bars ends the list, as does a position below zero.
  for (int position = 0; position >= 0;) {
    const Text name = app::KlBATool::getNextSubString(all, position, u'|');
    const Text patterns = app::KlBATool::getNextSubString(all, position, u'|');
    if (name.empty()) break;
    FileType& type = types.emplace_back(FileType{name, {}});
    for (int at = 0; at >= 0;) {
      const Text pattern = app::KlBATool::getNextSubString(patterns, at, u';');
      // Drops the "*.", so "*.jpg;*.jpeg" yields "jpg" and "jpeg". A pattern of another form is
      // left out.
      if (pattern.starts_with(u"*.")) type.extensions.push_back(pattern.substr(2));
    }
  }
  return types;
}

}  // namespace

bool browseForFile(const DialogContext& context, TextView title, const std::vector<FileType>& types,
                   Value<Text> path) {
  const Text former = path.get();
  const std::optional<ChosenFile> file = chooseFile(
      context.desktop,
      {.folder = context.fileFolder, .title = Text(title), .types = types, .name = former});
  // Cancel counts as choosing the former path again. In both cases the value is not set, so its
  // setter does not run without a change.
  const Text chosen = file ? app::fromPath(file->path) : former;
  if (chosen == former) return false;
  path.set(chosen);
  return true;
}

bool chooseGraphicsFile(const DialogContext& context, Value<Text> path) {
  return browseForFile(context, u"Choose graphics file", graphicsFileTypes(), path);
}

Refusal reasonAgainstPicture(const DialogContext& context, const Text& name) {
  if (context.holder.isOpenToVisitors(name)) return {};
  return context.holder.getText(app::RefusalText::closedPicture);
}

}  // namespace ui
