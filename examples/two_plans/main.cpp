// Two plans in one page, which all who open it share. Each is a file in the folder where this is
// started, and is written at every change.
//
//   two_plans [PORT]

#include <fcntl.h>
#include <gantt/gantt.h>
#include <httplib.h>
#include <sys/file.h>

#include <filesystem>
#include <iostream>

using namespace std::chrono_literals;

constexpr char kPage[] = R"(<!DOCTYPE html>
<html lang="en">
  <title>Two plans</title> <link rel="icon" href="data:,">
  <style>body { font-family: sans-serif; }</style>
  <h1>House</h1> <div id="house"></div>
  <h1>Garden</h1> <div id="garden"></div>
  <script type="module">
    import {GanttChart} from "./gantt/gantt.js";
    for (const plan of ["house", "garden"]) {
      const box = document.getElementById(plan);
      const chart = new GanttChart(box, {url: "chart/" + plan, label: plan});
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

// Only pages of this server may change the plans. Browsers say so to https and to this machine.
bool isOwnPage(const httplib::Request& request) {
  const std::string site = request.get_header_value("Sec-Fetch-Site");
  const std::string host = request.get_header_value("Host");
  return site.empty() ? request.get_header_value("Origin").ends_with("://" + host)
                      : site == "same-origin";
}

struct Plan {
  explicit Plan(const std::string& file) {
    lock(file);
    if (std::filesystem::exists(file)) {
      chart.Open(file);
    } else {
      const auto march = [](int day) { return std::chrono::local_days{2027y / 3 / day}; };
      chart.InsertNodeRecord({"1", "Plan", march(1), march(6)});
      chart.InsertNodeRecord({"2", "Dig", march(8), march(13)});
    }
    const auto save = [this, file](auto& event) { event.IsLast ? chart.Save(file) : void(); };
    chart.YcNodeCreated(save);
    chart.YcNodeModified(save);
    chart.YcNodeDeleted(save);
    chart.YcLinkCreated(save);
    chart.YcLinkModified(save);
    chart.YcLinkDeleted(save);
    chart.SetInPlaceEditingOnNodesInTableEnabled(true);
    chart.SetResizingByPageAllowed(true);
    chart.SetPixelRatioByPageAllowed(true);
  }

  std::mutex mutex;  // one request at a time
  gantt::YcGantt chart;
};

int main(int count, char** arguments) try {
  std::map<std::string, Plan> plans;
  for (const std::string name : {"house", "garden"}) plans.try_emplace(name, name + ".csv");

  httplib::Server server;
  server.set_tcp_nodelay(true);
  server.set_default_headers({{"Vary", "Accept-Encoding"}});
  server.set_keep_alive_max_count(1000);
  server.set_keep_alive_timeout(1);  // an idle connection holds one of the threads
  server.new_task_queue = [] { return new httplib::ThreadPool(64); };
  server.Get("/", [](auto&, auto& response) { response.set_content(kPage, "text/html"); });
  server.Get("/gantt/(.+)", [](const httplib::Request& request, httplib::Response& response) {
    const auto file = gantt::YcGantt::WebResource(request.matches[1].str());
    if (!file) return void(response.status = 404);
    response.set_content(file->Content.data(), file->Content.size(), std::string(file->Type));
  });
  server.Post("/chart/(house|garden)", [&](const httplib::Request& request, auto& response) {
    if (!isOwnPage(request)) {
      response.status = 403;
      return response.set_content("Another site's page can't change the plans.", "text/plain");
    }
    Plan& plan = plans.at(request.matches[1]);
    const std::lock_guard lock(plan.mutex);
    const gantt::YcRequest fields(request.params.begin(), request.params.end());
    response.set_content(plan.chart.HandleRequest(fields), "application/json");
  });
  const int port = count > 1 ? std::atoi(arguments[1]) : 8081;
  std::cout << "The plans are at http://localhost:" << port << '/' << std::endl;
  return server.listen("127.0.0.1", port) ? 0 : 1;
} catch (const std::exception& error) {
  std::cerr << "two_plans: " << error.what() << '\n';
  return 1;
}
