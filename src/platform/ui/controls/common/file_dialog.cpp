/*
 * Lets the user pick a file to open or to save below one offered folder. chooseFile makes that
 * folder canonical and runs a FileDialog on it. Names from the list and typed names alike go
 * through OfferedFolder::resolve, which turns them into places relative to the root or answers
 * nothing. commit then walks into a folder and keeps the dialog open, refuses with a message, or
 * stores the path that chosen() hands out once run() has returned true. The file list, the
 * selection and the open folder belong together, and enter() replaces them together.
 */
#include "platform/ui/controls/common/file_dialog.h"

#include <algorithm>

#include "platform/folder.h"
#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/dialog.h"
#include "platform/ui/controls/label.h"
#include "platform/utf8.h"

namespace controls {
namespace {

namespace fs = std::filesystem;

Text nameOf(const fs::path& path) { return platform::fromUtf8(path.native()); }

Text inSmallLetters(Text text) {
  // Changes A to Z alone, so the result doesn't depend on the locale; "Ä" and "ä" stay different.
  for (char16_t& unit : text) unit += unit >= u'A' && unit <= u'Z' ? u'a' - u'A' : 0;
  return text;
}

fs::file_type kindOf(const fs::path& path) {
  // A link is reported as a link, not as what it leads to, and an error shows in the type instead
  // of throwing.
  std::error_code ignored;
  return fs::symlink_status(path, ignored).type();
}

// "photo.PNG" fits a type with "png". A type for all files has an empty list and fits nothing
// here, so callers test for that first.
bool hasExtensionOf(const FileType& type, const fs::path& file) {
  return std::ranges::any_of(type.extensions, [&](const Text& one) {
    return inSmallLetters(nameOf(file.extension())) == u'.' + inSmallLetters(one);
  });
}

// The folder that is offered. Paths that count from it are called places, and are all that the user
// gets to see.
class OfferedFolder {
 public:
  explicit OfferedFolder(fs::path root) : root_(std::move(root)) {}

  fs::path pathOf(const fs::path& place) const { return root_ / place; }

  // Where a place leads, without links and dots; "" for the folder itself. Nothing for one that is
  // outside, or that a later reader of the name could take outside: backslashes pass for slashes
  // there, and a link that is left over leads to a file that is not there yet.
  std::optional<fs::path> resolve(const fs::path& place) const {
    // Takes the dots out by the text alone: "a/../b" becomes "b", while "a/../../b" becomes
    // "../b", which leadsUp() then catches.
    const fs::path plain = place.lexically_normal();
    // An absolute place would replace root_ in the join below instead of counting from it.
    if (place.is_absolute() || leadsUp(plain) || hasOddCharacters(place)) return {};
    std::error_code error;
    // Follows the links in the part that exists and appends the rest, so that a file still to be
    // created has a place too.
    fs::path real = fs::weakly_canonical(root_ / plain, error);
    // A slash at the end leaves an empty last name; without it "new/" and "new" are the same
    // place.
    if (!real.has_filename()) real = real.parent_path();
    // Compared again after the links are followed, since a link inside the folder may lead out of
    // it.
    const fs::path within = real.lexically_relative(root_);
    if (error || leadsUp(within) || hasOddCharacters(within)) return {};
    if (kindOf(real) == fs::file_type::symlink) return {};
    return within == "." ? fs::path() : within;
  }

  // The folders first, which end in "/". What is hidden or can't be chosen is left out.
  std::vector<Text> namesIn(const fs::path& folder, const FileType& type) const {
    std::vector<Text> names;
    for (const fs::path name : platform::namesIn(pathOf(folder))) {
      // The kind is that of the resolved place, so a link to a folder within the root is listed as
      // a folder, under the link's own name.
      const std::optional<fs::path> place = resolve(folder / name);
      if (!place || name.native().starts_with('.')) continue;
      const fs::file_type kind = kindOf(pathOf(*place));
      const bool isOfType = type.extensions.empty() || hasExtensionOf(type, name);
      if (kind == fs::file_type::directory) names.push_back(nameOf(name) + u'/');
      if (kind == fs::file_type::regular && isOfType) names.push_back(nameOf(name));
    }
    // false sorts before true, which puts the folders in front: "a/", "B/", "a.txt". The name
    // itself comes last in the key to order "A" and "a".
    std::ranges::sort(names, {}, [](const Text& name) {
      return std::tuple(!name.ends_with(u'/'), inSmallLetters(name), name);
    });
    // Added after sorting to stay on top. The offered folder itself has no way up.
    if (!folder.empty()) names.insert(names.begin(), u"../");
    return names;
  }

 private:
  // Looking at the first part is enough only for a normalized path, where ".." can stand nowhere
  // but in front.
  static bool leadsUp(const fs::path& place) { return !place.empty() && *place.begin() == ".."; }
  static bool hasOddCharacters(const fs::path& place) {
    // As a signed char, the bytes of letters beyond ASCII would be negative and count as control
    // characters.
    return std::ranges::any_of(place.native(),
                               [](unsigned char byte) { return byte < ' ' || byte == '\\'; });
  }

  fs::path root_;  // absolute, and without links
};

bool saves(const FileRequest& request) { return request.purpose == FileRequest::Purpose::save; }

Text titleOf(const Desktop& desktop, const FileRequest& request) {
  if (!request.title.empty()) return request.title;
  return desktop.textOf(saves(request) ? CommonText::saveTitle : CommonText::openTitle);
}

class FileDialog final : public Dialog {
 public:
  FileDialog(Desktop& desktop, const FileRequest& request, fs::path root)
      : Dialog(desktop, titleOf(desktop, request)), request_(request), offered_(std::move(root)) {
    // type() indexes this list without a check, so it must not be empty, and request_.type has to
    // lie within it: of three types, 7 becomes 2 and -1 becomes 0.
    if (request_.types.empty()) request_.types = {{textOf(CommonText::allFiles), {}}};
    request_.type = std::clamp(request_.type, 0, static_cast<int>(request_.types.size()) - 1);
    request_.name = nameOf(typedName().filename());
    // Has to come after the types are settled, because enter() filters by type().
    enter({});
  }

  ChosenFile chosen() const { return {chosen_, request_.type}; }

 private:
  const FileType& type() const { return request_.types[request_.type]; }
  fs::path typedName() const { return platform::toUtf8(request_.name); }
  Text textOf(const SuppliedText& text) const { return home().textOf(text); }

  Layout content() override {
    // These read names_ when they are called, so enter() has only to replace it.
    const Entries files{[this] { return static_cast<int>(names_.size()); },
                        [this](int index) { return names_[index]; }};
    const Value<int> selected{[this] { return selected_; }, [this](int index) { select(index); }};
    // For a folder commit() enters it and returns false, so the dialog stays open.
    const auto choose = [this](int index) {
      select(index);
      if (commit()) end(true);
    };
    std::vector<Text> names;
    for (const FileType& one : request_.types) names.push_back(one.name);
    const Layout types = combo(Entries::of(names), value(request_.type));
    const FormRow folder{textOf(CommonText::folder),
                         label([this] { return u'/' + nameOf(folder_); })};
    const FormRow present{textOf(CommonText::files), list(files, selected, 10, choose)};
    const FormRow name{textOf(CommonText::fileName),
                       edit(value(request_.name), {.characters = 44, .longest = 1024})};
    const FormRow type{textOf(CommonText::fileType), types.onChange([this] { followType(); })};
    // The first one has the focus.
    if (saves(request_)) return form({name, type, folder, present});
    return form({folder, present, name, type});
  }

  std::vector<Layout> buttons() override {
    return {okButton(textOf(saves(request_) ? CommonText::saveFile : CommonText::openFile)),
            cancelButton()};
  }

  void select(int index) {
    // Keeps the name to save before a folder from the list overwrites it. With "plan.txt" typed,
    // picking "a/" and then "b/" still keeps "plan.txt", as a name that ends in "/" isn't stored.
    if (saves(request_) && !request_.name.ends_with(u'/')) nameToSave_ = request_.name;
    selected_ = index;
    request_.name = names_[index];
  }

  // Takes the folder by value because followType() passes folder_ itself. It must be a resolved
  // place; the old selection is dropped, since it counted in the old names.
  void enter(fs::path folder) {
    names_ = offered_.namesIn(folder, type());
    selected_ = -1;
    folder_ = std::move(folder);
  }

  // A name to save under changes the extension of another type for that of the new one.
  void followType() {
    enter(folder_);
    fs::path name = typedName();
    const auto fits = [&](const FileType& one) { return hasExtensionOf(one, name); };
    if (!saves(request_) || type().extensions.empty() || fits(type())) return;
    // Only an extension known to one of the types is exchanged: with types for txt and pdf,
    // "plan.txt" becomes "plan.pdf", but "plan.v2" stays.
    if (std::ranges::none_of(request_.types, fits)) return;
    request_.name = nameOf(name.replace_extension(platform::toUtf8(type().extensions[0])));
  }

  bool refuse(const SuppliedText& reason, TextView file = {}) {
    showMessage(home(), fillPlaces(textOf(reason), {file}), caption);
    return false;
  }

  // True lets the dialog close with chosen_ set; false keeps it open.
  bool commit() override {
    constexpr std::size_t longestName = 255;  // in bytes, as file systems have it
    if (request_.name.empty()) return refuse(CommonText::fileNameMissing);
    // Counts UTF-8 bytes of the last part of the name, so 128 times "ä" is already too long with
    // 256 bytes.
    if (typedName().filename().native().size() > longestName) {
      return refuse(CommonText::fileNameTooLong);
    }
    // A name that begins with "/" replaces folder_ in this join, and resolve() then refuses it as
    // absolute.
    std::optional<fs::path> place = offered_.resolve(folder_ / typedName());
    const fs::file_type kind = place ? kindOf(offered_.pathOf(*place)) : fs::file_type::none;
    if (kind == fs::file_type::directory) {
      enter(*place);
      // Opening leaves the field empty in either case, as select() fills nameToSave_ only when
      // saving.
      request_.name = request_.name.ends_with(u'/') ? nameToSave_ : Text();
      return false;
    }
    const bool hasAnother = place && place->has_extension();
    if (place && needsExtension(*place, kind)) {
      // The extension is appended, not exchanged: "report.v2" becomes "report.v2.pdf". It is
      // resolved anew, because the longer name may be a link that leads elsewhere.
      place = offered_.resolve(*place += '.' + platform::toUtf8(type().extensions[0]));
      if (place && hasAnother) {
        request_.name = nameOf(place->filename());
        showMessage(home(), fillPlaces(textOf(CommonText::endingAdded), {request_.name}), caption);
      }
    }
    if (!place) return refuse(CommonText::fileOutside);
    chosen_ = offered_.pathOf(*place);
    return mayTake(chosen_);
  }

  // Saving insists on an extension of the type. Opening adds one only if the name has none and no
  // such file exists: an existing "README" stays, a missing "photo" becomes "photo.png".
  bool needsExtension(const fs::path& place, fs::file_type kind) const {
    if (type().extensions.empty()) return false;
    return saves(request_) ? !hasExtensionOf(type(), place)
                           : !place.has_extension() && kind == fs::file_type::not_found;
  }

  bool mayTake(const fs::path& file) {
    const Text name = nameOf(file.filename());
    const fs::file_type kind = kindOf(file);
    if (!saves(request_))
      return kind == fs::file_type::regular || refuse(CommonText::fileNotFound, name);
    if (kind == fs::file_type::regular) {
      return askYesOrNo(home(), fillPlaces(textOf(CommonText::fileExists), {name}), caption);
    }
    // A new file needs a folder that is there already; "new/plan.txt" is refused while "new"
    // doesn't exist.
    const bool isNew =
        kind == fs::file_type::not_found && kindOf(file.parent_path()) == fs::file_type::directory;
    return isNew || refuse(CommonText::fileNotWritable, name);
  }

  FileRequest request_;
  OfferedFolder offered_;
  fs::path folder_;  // a place
  std::vector<Text> names_;
  int selected_ = -1;
  Text nameToSave_;  // it comes back after a walk through the folders
  fs::path chosen_;
};

}  // namespace

std::optional<ChosenFile> chooseFile(Desktop& desktop, const FileRequest& request) {
  std::error_code error;
  // On an error this is an empty path, which is no directory, so the check below covers failures
  // too. Success gives what OfferedFolder relies on: an absolute path without links.
  const fs::path root = fs::canonical(request.folder, error);
  if (request.folder.empty() || kindOf(root) != fs::file_type::directory) {
    showMessage(desktop, desktop.textOf(CommonText::noFolder), request.title);
    return {};
  }
  FileDialog dialog(desktop, request, root);
  return dialog.run() ? std::optional(dialog.chosen()) : std::nullopt;
}

}  // namespace controls
