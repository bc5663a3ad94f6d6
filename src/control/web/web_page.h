#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "control/web/open_pages.h"

namespace gantt::detail {

// How pages know a control, what they may set there, and what it remembers of them.
class WebPage {
 public:
  static constexpr const char* kKeyOfId = "SarvikSessionStateKey";

  std::string id = "gantt";
  std::string imagePageUrl = "image";
  bool mayResize = false;
  bool maySetPixelRatio = false;
  bool maySetMode = false;
  OpenPages pages;
  std::string activePage;          // the one that did something last
  std::optional<Gesture> press;    // the latest, which the mouse may still hold
  bool isHandlingRequest = false;  // until a dialog takes its place

  // A key means what is marked. The page that has marked it knows that at once, and any other when
  // it shows a picture that was painted since.
  struct Marks {
    std::optional<std::string> page = "";  // none after a click that was refused
    int firstPicture = 0;
  };
  const Marks& getMarks() const { return marks_; }
  void noteMarksBy(std::optional<std::string> page) { marks_ = {page, pictureName_.number + 1}; }

  // Each page looks where it has scrolled to. When the application scrolls, all go there; but what
  // it does while it handles a request is for that page.
  void showTo(OpenPage& page, app::RyBarView& view);
  void endRequest(app::RyBarView& view);

  // For the next reply.
  void tell(const app::Text& message);
  app::Text takeMessage() { return std::exchange(message_, {}); }

  // Each picture gets a name of its own. Only one that is no other than the page sees already keeps
  // it.
  void namePicture(const std::string& seen, bool isChanged);
  // The same for a page that fetches it: from an address of its own, so that no cache can answer
  // with an older one.
  void keepPicture(std::string png);
  const PictureName& getPictureName() const { return pictureName_; }  // empty before the first
  const std::string& getImageUrl() const { return imageUrl_; }  // of the one that was kept last

  std::optional<std::string> getPicture() const;  // from any thread

  // The same for the latest picture with a dialog. It answers what the page doesn't see yet.
  std::vector<platform::Rect> keepDialogPicture(PictureSums sums, const std::string& seen);
  const std::string& getDialogPictureName() const { return dialogPictureName_; }

 private:
  void nameNewPicture();

  std::string shownTo_;
  app::RyBarView::Leads leads_;  // up to the end of the latest request
  Marks marks_;
  app::Text message_;
  PictureName pictureName_;
  std::string dialogPictureName_;
  std::optional<PictureSums> dialogSums_;
  std::string imageUrl_;
  mutable std::mutex mutex_;
  std::optional<std::string> picture_;
};

}  // namespace gantt::detail
