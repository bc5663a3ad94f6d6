#include "platform/ui/controls/common/file_dialog.h"

#include <algorithm>

#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/dialog.h"
#include "platform/ui/controls/label.h"
#include "platform/utf8.h"

namespace controls {
namespace {

namespace fs = std::filesystem;

Text textOf(const fs::path& path) { return platform::fromUtf8(path.native()); }

fs::file_type kindOf(const fs::path& path) {
  std::error_code ignored;
  return fs::symlink_status(path, ignored).type();
}

// Where a path leads, if that is within the root. A link that is left over leads to a file that is
// not there yet, which could be anywhere.
std::optional<fs::path> resolveWithin(const fs::path& root, const fs::path& path) {
  std::error_code error;
  fs::path real = fs::weakly_canonical(path.lexically_normal(), error);
  if (!real.has_filename()) real = real.parent_path();
  const bool isInside = std::ranges::mismatch(root, real).in1 == root.end();
  if (error || !isInside || kindOf(real) == fs::file_type::symlink) return {};
  return real;
}

bool hasExtensionOf(const FileType& type, const fs::path& file) {
  const auto folded = [](Text text) {
    for (char16_t& unit : text) unit += unit >= u'A' && unit <= u'Z' ? u'a' - u'A' : 0;
    return text;
  };
  return type.extensions.empty() || std::ranges::any_of(type.extensions, [&](const Text& one) {
           return folded(textOf(file.extension())) == u'.' + folded(one);
         });
}

class FileDialog final : public Dialog {
 public:
  FileDialog(Desktop& desktop, const FileRequest& request, fs::path root)
      : Dialog(desktop, !request.title.empty() ? request.title : saves(request) ? u"Save As" : u"Open"),
        request_(request),
        root_(std::move(root)) {
    if (request_.types.empty()) request_.types = {{u"All files", {}}};
    request_.type = std::clamp(request_.type, 0, static_cast<int>(request_.types.size()) - 1);
    enter(root_);
  }

  ChosenFile chosen() const { return {chosen_, request_.type}; }

 private:
  static bool saves(const FileRequest& request) { return request.purpose == FileRequest::Purpose::save; }
  const FileType& type() const { return request_.types[request_.type]; }

  Layout content() override {
    const Entries files{[this] { return static_cast<int>(names_.size()); },
                        [this](int index) { return names_[index]; }};
    const Value<int> selected{[this] { return selected_; },
                              [this](int index) { request_.name = names_[selected_ = index]; }};
    std::vector<Text> types;
    for (const FileType& one : request_.types) types.push_back(one.name);
    return form({
        {u"Folder:", label([this] { return u'/' + (folder_ == root_ ? Text() : textOf(folder_.lexically_relative(root_))); })},
        {u"&Files:", list(files, selected, 10, [this, selected](int index) {
           selected.set(index);
           if (commit()) end(true);
         })},
        {u"File &name:", edit(value(request_.name), {.characters = 44, .longest = 1024})},
        {u"File &type:", combo(Entries::of(types), value(request_.type)).onChange([this] { enter(folder_); })},
    });
  }

  std::vector<Layout> buttons() override { return {okButton(saves(request_) ? u"&Save" : u"&Open"), cancelButton()}; }

  void enter(fs::path folder) {
    std::vector<Text> folders, files;
    std::error_code error;
    for (fs::directory_iterator one(folder, error), end; !error && one != end; one.increment(error)) {
      const std::optional<fs::path> real = resolveWithin(root_, one->path());
      const fs::file_type kind = real ? kindOf(*real) : fs::file_type::none;
      const fs::path name = one->path().filename();
      if (kind == fs::file_type::directory) folders.push_back(textOf(name) + u'/');
      if (kind == fs::file_type::regular && hasExtensionOf(type(), name)) files.push_back(textOf(name));
    }
    std::ranges::sort(folders);
    std::ranges::sort(files);
    names_.assign(folder != root_, u"../");
    names_.insert(names_.end(), folders.begin(), folders.end());
    names_.insert(names_.end(), files.begin(), files.end());
    selected_ = -1;
    folder_ = std::move(folder);
  }

  bool commit() override {
    const auto refuse = [this](TextView reason) { return showMessage(home(), reason, caption), false; };
    if (request_.name.empty()) return refuse(u"Please enter the name of a file.");
    const fs::path typed = platform::toUtf8(request_.name);
    const bool isRelative = typed.is_relative() && request_.name.find(u'\0') == Text::npos;
    std::optional<fs::path> path = isRelative ? resolveWithin(root_, folder_ / typed) : std::nullopt;
    if (path && kindOf(*path) == fs::file_type::directory) {
      enter(*path);
      request_.name.clear();
      return false;
    }
    const bool needsExtension = path && !path->has_extension() && !type().extensions.empty() &&
                                (saves(request_) || kindOf(*path) == fs::file_type::not_found);
    if (needsExtension) path = resolveWithin(root_, *path += '.' + platform::toUtf8(type().extensions[0]));
    if (!path) return refuse(u"Only the files within this folder can be chosen.");

    const Text quoted = u'"' + textOf(path->filename()) + u'"';
    const fs::file_type kind = kindOf(*path);
    const bool isNew = kind == fs::file_type::not_found && kindOf(path->parent_path()) == fs::file_type::directory;
    if (kind != fs::file_type::regular && !(saves(request_) && isNew)) {
      return refuse(quoted + (saves(request_) ? u" can't be written there." : u" was not found."));
    }
    chosen_ = *path;
    return !saves(request_) || isNew || askYesOrNo(home(), quoted + u" exists already. Replace it?", caption);
  }

  FileRequest request_;
  fs::path root_;
  fs::path folder_;
  std::vector<Text> names_;  // those of folders end in "/"
  int selected_ = -1;
  fs::path chosen_;
};

}  // namespace

std::optional<ChosenFile> chooseFile(Desktop& desktop, const FileRequest& request) {
  std::error_code error;
  const fs::path root = fs::canonical(request.folder, error);
  if (request.folder.empty() || kindOf(root) != fs::file_type::directory) {
    showMessage(desktop, u"This application offers no folder for files.", request.title);
    return {};
  }
  FileDialog dialog(desktop, request, root);
  return dialog.run() ? std::optional(dialog.chosen()) : std::nullopt;
}

}  // namespace controls
