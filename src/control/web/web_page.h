#pragma once

#include <mutex>
#include <optional>
#include <string>

namespace gantt::detail {

// How a page knows a control, and the picture that it is to fetch.
class WebPage {
 public:
  static constexpr const char* kKeyOfId = "SarvikSessionStateKey";

  std::string id = "gantt";
  std::string imagePageUrl = "image";

  // Each picture gets an address of its own, so that no cache can answer with an older one.
  void keepPicture(std::string png);
  const std::string& getImageUrl() const { return imageUrl_; }  // empty before the first

  std::optional<std::string> getPicture() const;  // from any thread

 private:
  std::string imageUrl_;
  mutable std::mutex mutex_;
  std::optional<std::string> picture_;
};

}  // namespace gantt::detail
