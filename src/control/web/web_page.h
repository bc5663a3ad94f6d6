#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "app/interaction/editing/shown_field.h"
#include "control/web/seen_pictures.h"

namespace gantt::detail {

// In percent.
inline constexpr int kLeastPixelRatio = 50;
inline constexpr int kGreatestPixelRatio = 400;

// What a request has to tell beyond the state of the control.
struct Outcome {
  app::Text tooltip = {};
  app::Text message = {};
  bool hasLostValue = false;  // the editor of the cell that it was for had been closed
  bool hasTurn = true;        // else the open editor is that of another page
};

// How pages know a control, what they may set there, and the picture that they are to show.
class WebPage {
 public:
  static constexpr const char* kKeyOfId = "SarvikSessionStateKey";

  std::string id = "gantt";
  std::string imagePageUrl = "image";
  bool mayResize = false;
  bool maySetPixelRatio = false;
  bool maySetMode = false;
  std::string activePage;  // of several that show the control, the one that did something last
  // An older picture doesn't show that page what is marked: another one has marked it, or a click
  // was refused that would have marked something else. Empty once the page has done so itself.
  std::string oldestWithMarks;
  bool hasRefusedClick = false;    // which the next picture is to show
  bool isHandlingRequest = false;  // until a dialog takes its place
  // What the others were editing when that took its turn. They go on with it in theirs.
  void keepEdit(const app::ShownField& field);
  std::optional<app::ShownField> takeEdit(const std::string& page);

  // A page names the cell in which its visitor types, wherever the editor is by then. Long after, a
  // name is forgotten: then there is none.
  int nameCell(const app::ShownField& cell);
  const app::ShownField* findCell(int name) const;

  // A request comes again when its reply has got lost. It gets the same one, and isn't run twice.
  void keepOutcome(const std::string& page, int number, const Outcome& outcome);
  const Outcome* findOutcome(const std::string& page, int number) const;

  // For the next reply.
  void tell(const app::Text& message);
  app::Text takeMessage() { return std::exchange(message_, {}); }

  // Each picture gets a name of its own. Only one that is no other than the page sees already keeps
  // it.
  void namePicture(const std::string& seen, bool isChanged);
  // The same for a page that fetches it: from an address of its own, so that no cache can answer
  // with an older one.
  void keepPicture(std::string png);
  SeenPictures& seenPictures() { return seenPictures_; }
  const SeenPictures& seenPictures() const { return seenPictures_; }
  const std::string& getPictureName() const { return pictureName_; }  // empty before the first
  const std::string& getImageUrl() const { return imageUrl_; }  // of the one that was kept last

  std::optional<std::string> getPicture() const;  // from any thread

  // The same for the latest picture with a dialog. It answers what the page doesn't see yet.
  std::vector<platform::Rect> keepDialogPicture(PictureSums sums, const std::string& seen);
  const std::string& getDialogPictureName() const { return dialogPictureName_; }

 private:
  void nameNewPicture();

  struct Edit {
    std::string page;
    app::ShownField field;
  };
  struct Cell {
    int name;
    app::ShownField field;
  };
  struct Answered {
    std::string page;
    int number;
    Outcome outcome;
  };

  SeenPictures seenPictures_;
  std::deque<Edit> edits_;
  std::deque<Cell> cells_;
  int latestCell_ = 0;
  std::deque<Answered> answered_;  // the latest request of each page
  app::Text message_;
  std::string pictureName_;
  std::string dialogPictureName_;
  std::optional<PictureSums> dialogSums_;
  std::string imageUrl_;
  mutable std::mutex mutex_;
  std::optional<std::string> picture_;
};

}  // namespace gantt::detail
