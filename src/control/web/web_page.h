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
  bool isHandlingRequest = false;  // until a dialog takes its place

  // Each page looks where it has scrolled to, and has marks of its own. When the application
  // scrolls or marks, that is for all; but what it does while it handles a request is for that
  // page.
  void showTo(OpenPage& page, app::RyBarView& view);
  void endRequest(app::RyBarView& view);
  // Of a control that has been replaced.
  void forgetPlaces();
  // Until the next request, the application finds what that page has marked that did something
  // last. The others only look, maybe every few seconds.
  void returnMarks(app::RyBarChart& chart);

  // For the next reply.
  void tell(const app::Text& message);
  app::Text takeMessage() { return std::exchange(message_, {}); }

  // Each picture gets a name of its own. Only one that is no other than the page sees already keeps
  // it.
  void namePicture(const std::string& seen, bool isChanged);
  // The same for a page that fetches it: from an address of its own, so that no cache can answer
  // with an older one.
  void keepPicture(std::string png);
  const std::string& getPictureName() const { return pictureName_; }  // empty before the first
  const std::string& getImageUrl() const { return imageUrl_; }  // of the one that was kept last

  std::optional<std::string> getPicture() const;  // from any thread

  // The same for the latest picture with a dialog. It answers what the page doesn't see yet.
  std::vector<platform::Rect> keepDialogPicture(PictureSums sums, const std::string& seen);
  const std::string& getDialogPictureName() const { return dialogPictureName_; }

 private:
  void showMarksOf(OpenPage& page, app::RyBarChart& chart);

  std::string shownTo_;
  app::RyBarView::Leads leads_;          // up to the end of the latest request
  std::optional<std::string> markedBy_;  // the page whose marks the control has; none at first
  app::Text message_;
  std::string pictureName_;
  std::string dialogPictureName_;
  std::optional<PictureSums> dialogSums_;
  std::string imageUrl_;
  mutable std::mutex mutex_;
  std::optional<std::string> picture_;
};

}  // namespace gantt::detail
