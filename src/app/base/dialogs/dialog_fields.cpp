#include "app/base/dialogs/dialog_fields.h"

#include "app/base/texts/resource_text.h"
#include "foundation/core/characters.h"

namespace app::KlBATool {

int findComboStringExact(const ChoiceField& field, TextView text) {
  for (int i = 0; i < field.getCount(); ++i) {
    if (field.getEntry(i) == text) return i;
  }
  return -1;
}

Text getComboSelectedText(const ChoiceField& field) {
  const int selected = field.getSelected();
  return selected < 0 ? Text() : field.getEntry(selected);
}

bool browseForFile(int filterId, TextView defaultExtension, int titleId, TextView initialPath,
                   Text& path, EditField* field,
                   const std::function<std::optional<Text>(const FileQuestion&)>& ask) {
  const std::optional<Text> chosen = ask({Text(loadString(titleId)), Text(loadString(filterId)),
                                          Text(defaultExtension), Text(initialPath)});
  if (!chosen) return false;
  path = *chosen;
  if (path == initialPath) return false;
  if (field) field->setText(path);
  return true;
}

Text abbreviateToWidth(TextView text, int width, int margin,
                       const std::function<int(TextView)>& widthOf) {
  constexpr TextView kDots = u"...";
  const int room = width - margin;
  if (text.empty() || widthOf(text) <= room) return Text(text);
  const int roomForText = room - widthOf(kDots);
  std::size_t length = 1;
  for (std::size_t tooLong = text.size(); length + 1 < tooLong;) {
    const std::size_t middle = (length + tooLong) / 2;
    (widthOf(text.substr(0, middle)) <= roomForText ? length : tooLong) = middle;
  }
  if (foundation::isHighSurrogate(text[length - 1])) length = length > 1 ? length - 1 : 2;
  return Text(text.substr(0, length)).append(kDots);
}

}  // namespace app::KlBATool
