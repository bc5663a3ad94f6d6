// Two plans in one page, which all who open it share. Each is a file in the folder where this is
// started, and is written at every change.
//
//   two_plans [PORT [ORIGIN]]
//
// ORIGIN is the address that browsers show, if that is another one: "https://plans.example.org".

#include <fcntl.h>
#include <gantt/gantt.h>
#include <httplib.h>
#include <sys/file.h>

#include <algorithm>
#include <filesystem>
#include <iostream>

using namespace std::chrono_literals;

constexpr char kPage[] = R"(<!DOCTYPE html>
<html lang="en">
  <title>Two plans</title> <link rel="icon" href="data:,">
  <meta name="viewport" content="width=device-width">
  <style>body { font-family: sans-serif; }</style>
  <p id="unsaved" role="alert" hidden>The latest changes are not on the disk yet.</p>
  <h1>House</h1> <div id="house"></div>
  <h1>Garden</h1> <div id="garden"></div>
  <script type="module">
    import {GanttChart} from "./gantt/gantt.js";
    const unsaved = new Set();
    for (const plan of ["house", "garden"]) {
      const post = async (...request) => {
        const response = await fetch(...request);
        if (response.ok) unsaved[response.headers.has("Unsaved") ? "add" : "delete"](plan);
        document.getElementById("unsaved").hidden = unsaved.size == 0;
        return response;
      };
      const box = document.getElementById(plan);
      const chart = new GanttChart(box, {url: "chart/" + plan, label: plan, fetch: post});
      setInterval(() => chart.refresh(), 3000);  // shows what others have done
    }
  </script>
</html>)";

// Two processes would undo each other's changes. The lock ends with this one.
void lock(const std::string& file) {
  const int lock = open((file + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0666);
  if (lock < 0) throw std::system_error(errno, std::generic_category(), file + ".lock");
  if (flock(lock, LOCK_EX | LOCK_NB) == 0) return;
  throw std::runtime_error(file + " is open in another process");
}

class Plan {
 public:
  explicit Plan(const std::string& file) : file_(file) {
    lock(file);
    if (std::filesystem::exists(file)) {
      chart_.Open(file);
    } else {
      const auto march = [](int day) { return std::chrono::local_days{2027y / 3 / day}; };
      chart_.InsertNodeRecord({"1", "Plan", march(1), march(6)});
      chart_.InsertNodeRecord({"2", "Dig", march(8), march(13)});
    }
    const auto noteChange = [this](auto&) { isSaved_ = false; };
    chart_.YcNodeCreated(noteChange);
    chart_.YcNodeModified(noteChange);
    chart_.YcNodeDeleted(noteChange);
    chart_.YcLinkCreated(noteChange);
    chart_.YcLinkModified(noteChange);
    chart_.YcLinkDeleted(noteChange);
    chart_.SetInPlaceEditingOnNodesInTableEnabled(true);
    chart_.SetResizingByPageAllowed(true);
    chart_.SetPixelRatioByPageAllowed(true);
  }

  void answer(const gantt::YcRequest& request, httplib::Response& response) {
    const std::lock_guard lock(mutex_);  // one request at a time
    // The library compresses plain "application/json" for longer than drawing the chart takes.
    response.set_content(chart_.HandleRequest(request), "application/json; charset=utf-8");
    if (!isSaved_) save();
    if (!isSaved_) response.set_header("Unsaved", "1");
  }

 private:
  // The disk may be full for a moment. The change has been made, so the next request tries again.
  void save() try {
    chart_.Save(file_);
    isSaved_ = true;
  } catch (const std::exception& error) {
    std::cerr << file_ << ": " << error.what() << std::endl;
  }

  std::string file_;
  bool isSaved_ = true;
  std::mutex mutex_;
  gantt::YcGantt chart_;
};

// Another site can point a name of its own at this machine. Its pages then seem to be from here,
// but for the name.
bool isOwnPage(const httplib::Request& request, const std::vector<std::string>& origins) {
  const auto isOwn = [&](const std::string& origin) { return std::ranges::count(origins, origin); };
  const std::string host = request.get_header_value("Host");
  if (!isOwn("http://" + host) && !isOwn("https://" + host)) return false;
  return request.method != "POST" || isOwn(request.get_header_value("Origin"));
}

int main(int count, char** arguments) try {
  std::map<std::string, Plan> plans;
  for (const std::string name : {"house", "garden"}) plans.try_emplace(name, name + ".csv");
  const std::string port = count > 1 ? arguments[1] : "8081";
  const std::string end = port == "80" ? "" : ':' + port;
  std::vector origins{"http://localhost" + end, "http://127.0.0.1" + end};
  if (count > 2) origins.push_back(arguments[2]);

  httplib::Server server;
  server.set_tcp_nodelay(true);
  server.set_default_headers({{"Vary", "Accept-Encoding"}});
  server.set_keep_alive_max_count(1000);
  server.set_keep_alive_timeout(1);  // an idle connection holds one of the threads
  server.set_exception_handler([](auto&, auto& response, std::exception_ptr failure) {
    response.status = 500;
    try {
      std::rethrow_exception(failure);
    } catch (const std::exception& error) {  // such as a setting that the page needs
      std::cerr << error.what() << std::endl;
    }
  });
  server.new_task_queue = [] { return new httplib::ThreadPool(64); };
  server.set_pre_routing_handler([&](const httplib::Request& request, httplib::Response& response) {
    if (isOwnPage(request, origins)) return httplib::Server::HandlerResponse::Unhandled;
    response.status = 403;
    response.set_content("Only pages of " + origins.back() + " may see and change the plans.",
                         "text/plain");
    return httplib::Server::HandlerResponse::Handled;
  });
  server.Get("/", [](auto&, auto& response) { response.set_content(kPage, "text/html"); });
  server.Get("/gantt/(.+)", [](const httplib::Request& request, httplib::Response& response) {
    const auto file = gantt::YcGantt::WebResource(request.matches[1].str());
    if (!file) return void(response.status = 404);
    response.set_content(file->Content.data(), file->Content.size(), std::string(file->Type));
  });
  server.Post("/chart/(house|garden)", [&](const httplib::Request& request, auto& response) {
    const gantt::YcRequest fields(request.params.begin(), request.params.end());
    plans.at(request.matches[1]).answer(fields, response);
  });
  if (!server.bind_to_port("127.0.0.1", std::stoi(port))) {
    throw std::runtime_error("port " + port + " can't be used");
  }
  std::cout << "The plans are at " << origins.front() << '/' << std::endl;
  return server.listen_after_bind() ? 0 : 1;
} catch (const std::exception& error) {
  std::cerr << "two_plans: " << error.what() << '\n';
  return 1;
}
