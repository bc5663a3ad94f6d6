#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/command_system.h"
#include "engine/core/handles.h"
#include "foundation/collections/pointer_table.h"

namespace api {

using namespace engine;

class TraceFile;
class TraceLine;

inline uint32_t hashOfPlace(const KlObject& object) { return foundation::hashOf(&object); }

// One independent user of the engine. It owns projects, collections, dictionaries and printers;
// they, and all that is theirs, end with it.
class YcClient : public KlObject, public KlTableManager, public KlRObj {
  KL_CLASS(348)

 public:
  YcClient(int32_t id, std::u16string_view name);
  ~YcClient() noexcept override;

  int32_t id() const { return system_->clientId(); }
  YcCmdSystem& system() const { return *system_; }

  // See engine/core/handles.h.
  template <class T = KlObject>
  T& find(Handle handle, int otherKind = Result::wrongObject) const {
    return engine::find<T>(*system_, handle, otherKind);
  }
  template <class T = KlObject>
  T* findOrNull(Handle handle, int otherKind = Result::wrongObject) const {
    return engine::findOrNull<T>(*system_, handle, otherKind);
  }
  template <class T = KlObject>
  T* tryFind(Handle handle) const {
    return engine::tryFind<T>(*system_, handle);
  }

  // References that the caller takes. Only those can be given back (else false), and they end with
  // the client at the latest.
  void hold(KlObject& object);
  bool letGo(const KlObject& object);

  // Keeps the services of another client for as long as this one may own objects that use them.
  void keepServicesOf(const YcClient& other);

  // Once it has been deleted, its functions could do nothing any more, and may go before it: the
  // command under way still needs the client.
  void forgetFunctions();

  // Whether the engine asks for data that objects of this client may use, see
  // YcCmdSystem::asksClient.
  bool isAsked() const;

  // Objects without a table that end with the client at the latest: its panes.
  std::vector<Ref<KlObject>> attachments;

  std::shared_ptr<TraceFile> trace;  // of its calls alone, see CommandTrace
  TraceLine* line = nullptr;         // of the call under way, while a trace shows it

  // What callers set and read back, without any effect. They bear the numbers of their attributes.
  struct Stored {
    uint8_t graphics15 = 4;
    bool graphics19 = false;
    bool graphics24 = true;
    bool graphics38 = false;
    bool graphics1325 = false;
    int32_t graphics1493 = 0;
    bool graphics1518 = false;
    int32_t graphics1641 = 1;
    bool graphics1704 = false;
    bool graphics1834 = false;
    int8_t remoteDoubleBuffering = 1;
    int64_t graphicsCallback = 0;
    bool scheduling23 = false;
  } stored;

  TypedTable getTable(ClassId classId) override;
  ClassId getClassOfType(int typeCode) override;
  ClassId getHolderType() const override { return classId; }
  ClassId getOwnerClassId() const override { return classId; }
  ClassId getApiType() const override { return classId; }

 private:
  Ref<YcCmdSystem> system_;
  std::vector<Ref<YcCmdSystem>> otherSystems_;
  std::array<Ref<KlObjectTable>, 4> tables_;
  foundation::PointerTable<KlObject, hashOfPlace> held_;  // once for each reference
};

}  // namespace api
