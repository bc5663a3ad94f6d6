#pragma once

#include <map>

#include "calendar/api_objects.h"
#include "calendar/scheduling/scheduler.h"
#include "foundation/tables/table_manager.h"
#include "foundation/tables/table_system.h"
#include "foundation/time/base_system.h"

namespace calendar {

// The scheduling library as its clients share it. All objects find the settings of the client whose
// command runs through it. It comes with the first client, and is gone for new commands with the
// last one; projects and schedulers that are left keep it for themselves.
class GsSystem : public KlSystem {
  KL_CLASS(1601)

 public:
  GsSystem();
  static GsSystem* getSystem() { return system_; }  // null without clients

  KlSystem* getSubsystemObj(ClassId id) override;
  foundation::KlHandleTable& handles() const { return *tables_->getHandleTable(); }

  // Makes the settings of a client those of the system. Null are its own. Answers those before.
  Ref<foundation::KlBaseSystem> switchSettings(foundation::KlBaseSystem* settings);

 private:
  friend class GsClient;

  static GsSystem* system_;

  int clients_ = 0;
  Ref<foundation::KlBaseSystem> ownSettings_;
  Ref<foundation::KlBaseSystem> clientSettings_;
  Ref<foundation::KlObjTabSystem> tables_;
};

// Tells the results of commands that miss an object.
class GsHandleTable : public foundation::KlHandleTable {
 public:
  int getErrorMessage(ClassId classId) override;
};

// A caller with settings of its own.
class GsClient : public KlObject, public foundation::KlRObj {
  KL_CLASS(1600)

 public:
  explicit GsClient(GsSystem* system);
  ~GsClient() override;
  ClassId getApiType() const override { return classId; }
  foundation::KlBaseSystem& settings() const { return *settings_; }

 private:
  Ref<GsSystem> system_;
  Ref<foundation::KlBaseSystem> settings_;
};

// What clients make and name by handles.
using GsAPINode = Api<GsNode>;
using GsAPILink = Api<GsLink>;
using GsAPICalendar = Api<GsCalendar>;
using GsAPIProfile = Api<GsProfile>;
using GsAPIYearProfile = Api<GsYearProfile>;
using GsAPIWeekProfile = Api<GsWeekProfile>;
using GsAPIDayProfile = Api<GsDayProfile>;
using GsAPIVariableProfile = Api<GsVariableProfile>;
using GsAPIRecurrentTime = Api<GsRecurrentTime>;
using GsAPIUniqueTime = Api<GsUniqueTime>;
using GsAPIInterval = Api<GsInterval>;

class GsAPIScheduler : public Api<GsScheduler> {
 public:
  explicit GsAPIScheduler(GsSystem* system) : Api(system), system_(system) {}

 private:
  Ref<GsSystem> system_;
};

// A project with all that clients have made for it. That goes with the project.
class GsAPIProject : public Api<GsProject>, public foundation::KlTableManager {
 public:
  explicit GsAPIProject(GsSystem* system) : Api(system), system_(system) {}
  ~GsAPIProject() override;

  TypedTable getTable(ClassId classId) override;  // GsResult::wrongType for other classes
  ClassId getHolderType() const override { return classId; }
  ClassId getOwnerClassId() const override { return classId; }

  void clear();  // deletes the nodes and links

 private:
  Ref<GsSystem> system_;
  std::map<int, Ref<foundation::KlObjectTable>> tables_;  // by the code for a missing object
};

}  // namespace calendar
