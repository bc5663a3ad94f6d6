// What the interface itself costs, and how its commands on many objects grow.

#include <malloc.h>

#include <chrono>
#include <cstdio>
#include <memory>
#include <thread>

#include "bench/growth.h"
#include "support/gantt.h"
#include "vocabulary/system.h"

using namespace support;

namespace {

// Calls for each second, of all threads together.
double setAttributeRate(int threadCount) {
  // Calls for each thread, not in all: eight threads make 16,000,000, which still fits the int
  // product in the result.
  constexpr int calls = 2'000'000;
  const auto start = std::chrono::steady_clock::now();
  std::vector<std::jthread> threads;
  for (int i = 0; i < threadCount; ++i) {
    // Each thread makes its own client, chart and layer, so the loops share no object created
    // here. Making them falls within the measured time, spread over two million calls.
    threads.emplace_back([] {
      const Client client;
      const auto chart = client.create<ProjectAttr>().create<ChartAttr>(ChartKind::bar);
      const auto layer = chart.create<LayerAttr>(LayerKind::rectangle);
      for (int call = 0; call < calls; ++call) {
        // The value swaps between 100 and 101, so each call asks for a real change from the one
        // before it.
        ycSetLayerAttr(client, layer, LayerAttr::legendSampleWidth, 100 + call % 2);
      }
    });
  }
  // Destroying a std::jthread joins it, so the clock is read again only after the last loop has
  // ended.
  threads.clear();
  const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
  return threadCount * calls / time.count();
}

// A chain of linked bars, one in each row, and a collection of them. Layout stays suspended.
struct Chain {
  explicit Chain(int count) : gantt(count) {
    gantt.chart.set(ChartAttr::layoutOn, false);
    // A previous of 0 stands for no bar yet: the first bar gets no link, and count bars get count
    // - 1 links.
    for (int i = 0, previous = 0; i < count; ++i) {
      // Bar 25 gets 27, 5 and 6: the row rises with each bar, while the other two numbers repeat
      // after 20 bars.
      const auto bar = gantt.addBar(2 + i, i % 20, i % 20 + 1);
      check(ycAddToCltn(gantt.client, bars, bar, nullptr));
      if (previous) gantt.addLink(previous, bar);
      previous = bar;
    }
  }
  // Must stay above bars, whose initializer uses gantt.project; members are built in the order of
  // their declaration.
  const Gantt gantt;
  const Object<CollectionAttr> bars = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
};

// Builds a fresh Chain for each count and hands back a closure that holds only the work, so
// building is no part of it. The shared pointer keeps the chain alive as long as a copy of that
// closure exists.
template <class Work>
void overChain(const char* name, Work work) {
  bench::growth(
      name, 4000,
      [&](int count) {
        return [work, chain = std::make_shared<Chain>(count)] { work(chain->gantt, chain->bars); };
      },
      3);
}

void collections() {
  overChain("delete a collection of linked nodes",
            [](const Gantt& gantt, Handle bars) { check(ycDeleteNode(gantt.client, bars)); });
  // One call with the collection's handle where a single node's could stand, so going through the
  // bars is left to the engine.
  overChain("set an attribute of all", [](const Gantt& gantt, Handle bars) {
    check(ycSetNodeAttr(gantt.client, gantt.chart, bars, ChartNodeAttr::visible, false));
  });
  overChain("add a highlight to all", [](const Gantt& gantt, Handle bars) {
    check(ycAddNodeHlt(gantt.client, gantt.chart, bars, gantt.look(0x123456)));
  });
  overChain("walk with types, and remove each", [](const Gantt& gantt, Handle bars) {
    int32_t type = 0, bar = 0;
    // Asks for the first element each time, because the body removes the one just found; no
    // position in the collection has to outlast a removal. The loop ends when the call returns
    // other than 0 or yields no bar.
    while (ycGetCltnElement(gantt.client, bars, int(Walk::first), &type, &bar) == 0 && bar != 0) {
      check(ycRemoveFromCltn(gantt.client, bars, bar, nullptr));
    }
  });
}

void fieldOfATemplate() {
  bench::growth("set a field of a template with n instances", 500, [](int count) {
    const auto gantt = std::make_shared<Gantt>(1);
    const auto format = gantt->chart.create<FormatAttr>(FormatKind::box);
    format.set(FormatAttr::layoutDefinition, u"[[$00]]");
    format.field(u"00")
        .set(FieldAttr::dataField, 0)
        .set(FieldAttr::width, FieldValue::widthOfContent);
    // Box i gets a text of 1 + i letters, so no two texts are alike; 500 boxes hold 125,250
    // letters together.
    for (int i = 0; i < count; ++i) {
      gantt->chart.create<BoxAttr>(BoxMode::free)
          .set(BoxAttr::format, format)
          .set(BoxAttr::dataContainer, gantt->record(0, 0, std::u16string(1 + i, u'i')));
    }
    // The one change goes to the template's field and none to the boxes, so whatever grows with
    // count is the engine's work on the instances.
    return [gantt, format] { format.field(u"00").set(FieldAttr::fontColor, Color::red); };
  });
}

void lookUpByID() {
  constexpr int lookUps = 1000;
  // The same 1,000 look-ups run against a small and a large project, so a difference between the
  // two comes from the number of nodes.
  for (const int nodes : {1000, 50'000}) {
    bench::growth(
        "1,000 look-ups by ID among n nodes", nodes,
        [](int count) {
          const auto client = std::make_shared<Client>();
          const auto project = client->create<ProjectAttr>();
          project.set(ProjectAttr::nodeIDs, Identification::byNumber);
          for (int id = 1; id <= count; ++id) project.create<NodeAttr>(1).set(ObjectAttr::id, id);
          return [client, project] {
            // The IDs asked for are 1 to 1,000 and the nodes have 1 to count, so all are found
            // only if count is at least lookUps. The ID is passed by its address.
            for (int32_t id = 1, found = 0; id <= lookUps; ++id) {
              check(ycGetHandleFromSystem(*client, project, int(ObjectType::node), &id, &found));
            }
          };
        },
        3, lookUps);
  }
}

// Half of their entries are texts, half times.
struct Records {
  // Even entries are texts and odd ones times, so 20 gives ten of each; read() relies on this
  // split.
  static constexpr int entries = 20;
  explicit Records(int count) {
    for (int i = 0; i < count; ++i) all.push_back(project.create<DataContainerAttr>(1));
  }
  void write() const {
    for (const Handle record : all) {
      for (int entry = 0; entry < entries; ++entry) {
        const EntryCode code = entry % 2 ? EntryCode::seconds : EntryCode::text;
        ycWriteDCEntry(client, record, entry, int(code), Gantt::secondsOf(entry), u"Some task");
      }
    }
  }
  // Visits only the odd entries 1, 3 to 19, those that write() stored as seconds. With
  // EntryCode::text the same times are asked for as texts, so the two measures differ by the
  // conversion.
  void read(EntryCode code) const {
    char16_t text[32];
    for (const Handle record : all) {
      for (int32_t entry = 1, value = 0; entry < entries; entry += 2) {
        ycReadDCEntry(client, record, entry, int(code), &value, std::size(text), text);
      }
    }
  }
  // The client comes before the project made from it, and the project before the records that the
  // constructor adds to it.
  const Client client;
  const Object<ProjectAttr> project = client.create<ProjectAttr>();
  std::vector<Handle> all;
};

void records() {
  bench::growth(
      "write records of 20 entries", 50'000,
      [](int count) { return [all = std::make_shared<Records>(count)] { all->write(); }; }, 3);
  for (const auto& [name, code] : {std::pair("read their 10 times as seconds", EntryCode::seconds),
                                   std::pair("read them as texts", EntryCode::text)}) {
    bench::growth(
        name, 50'000,
        [code](int count) {
          const auto all = std::make_shared<Records>(count);
          // Written while preparing, so that the work returned below only reads.
          all->write();
          return [all, code] { all->read(code); };
        },
        1);
  }
  // Taken before the records exist. The difference therefore holds the client, the project, the
  // containers and the handle vector too, shared out over 100,000 * 20 = 2,000,000 entries; the
  // integer division rounds down.
  const std::size_t before = mallinfo2().uordblks;
  const Records all(100'000);
  all.write();
  std::printf("bytes for each entry: %zu\n",
              (mallinfo2().uordblks - before) / (all.all.size() * Records::entries));
}

}  // namespace

int main() {
  // At 5,000,000 calls a second, 1e9 / alone gives 200 ns. The second number would be 8.0 if the
  // threads did not hold each other up at all, and 1.0 if they gained nothing.
  const double alone = setAttributeRate(1);
  std::printf("one set of an attribute: %.0f ns; eight threads do %.1f times as many\n",
              1e9 / alone, setAttributeRate(8) / alone);
  collections();
  fieldOfATemplate();
  lookUpByID();
  records();
}
