// Saved projects, in text form: loaded, drawn and saved again.

#include <algorithm>
#include <random>

#include "fuzz/fuzzer.h"
#include "platform/graphics/device_context.h"
#include "scratch_folder.h"
#include "support/gantt.h"
#include "support/net_scene.h"

using namespace support;

// The objects of a damaged file can hold one another in a circle, and then they stay.
extern "C" int __lsan_is_turned_off() { return 1; }

static const ScratchFolder folder;
static const std::u16string path = (folder / "project").u16string();

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t room);

// A changed byte seldom leaves a file that can be read. So half of the changes put another object
// in the place of one: "@12," is the object that begins with "#344.12,".
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size,
                                               std::size_t room, unsigned seed) {
  std::minstd_rand random(seed);
  if (size == 0 || random() % 2) return LLVMFuzzerMutate(data, size, room);
  const std::string_view text(reinterpret_cast<const char*>(data), size);
  const std::size_t reference = text.find('@', random() % size) + 1;
  const std::size_t object = text.find('.', text.find('#', random() % size)) + 1;
  const std::size_t length = text.substr(object).find(',');
  if (reference && object && length < 9 && text.substr(reference).find(',') == length) {
    std::copy_n(data + object, length, data + reference);
  }
  return size;
}

std::vector<std::string> fuzz::samples() {
  std::vector<std::string> files;
  const auto save = [&](const auto& scene) {
    check(ycSaveProject(scene.client, scene.project, path.c_str()));
    files.push_back(folder.read("project"));
  };
  const Gantt gantt;
  save(gantt);
  gantt.addLink(gantt.addBar(2, 1, 4, u"dig"), gantt.addBar(3, 6, 9, u"build"));
  gantt.addTableRow(2, u"dig");
  gantt.addDateLine(5);
  save(gantt);

  NetScene net("A>B>C A>C");
  net.addCluster("inner", "B C");
  net.addCluster("outer", "A inner");
  net.layOut();
  save(net);
  return files;
}

void fuzz::use(std::string_view file) {
  folder.write("project", std::string(file));
  const Client client;
  Handle project = 0, chart = 0, view = 0;
  if (ycLoadProject(client, path.c_str(), 0, &project) != Result::ok) return;

  int32_t firstID = 1;
  platform::Bitmap bitmap(300, 120);
  platform::BitmapContext context(bitmap);
  ycGetHandleFromSystem(client, project, static_cast<int>(ObjectType::chart), &firstID, &chart);
  ycCreateView(client, chart, static_cast<int>(ViewKind::chart), &view);
  ycResizeView(client, view, 0, 0, bitmap.width(), bitmap.height());
  ycRepaintViewHDC(client, view, context.handle(), 0, 0, 0, 0);
  ycSaveProject(client, project, path.c_str());
}
