#pragma once

#include <map>
#include <utility>
#include <vector>

#include "engine/core/data/data_container.h"
#include "engine/formats/format.h"

// Formats whose line counts follow the data, see FormatUser. Objects hold their instance format,
// that holds its YcFormatInstance, and that the template of the shared format.
namespace engine {

// One for each flexible field of a format, in their order.
using LineCounts = std::vector<int>;

// Knows the instances of a shared format. It lasts as long as the format or any of them.
class YcFormatTemplate : public KlObject {
  KL_CLASS(1513)

 public:
  YcFormat* getFormat() const { return format_; }  // null once that is gone
  bool takeFormat(YcFormat& format);               // false when it has one
  void loseFormat(const YcFormat& format);
  // An instance holds it, besides its format.
  bool isInUse() const { return referenceCount() > 2; }

  // The copy of the format that fits an object's data; made when there is none.
  Ref<YcFormat> instanceFor(const DataRecord* record, YcGraphObject* object);
  std::vector<Ref<YcFormat>> getInstances() const;
  // After a change of the format. Their users keep them until they get new ones.
  void forgetInstances() { instances_.clear(); }

  void fields(Fields& fields) override;

 private:
  friend class YcFormatInstance;

  YcFormat* format_ = nullptr;
  std::map<LineCounts, YcFormat*> instances_;  // they leave when they end
};

// Makes a format an instance.
class YcFormatInstance : public KlObject {
  KL_CLASS(1511)

 public:
  explicit YcFormatInstance(YcFormatTemplate* origin = nullptr) : template_(origin) {}

  YcFormat* getSharedFormat() const { return template_ ? template_->getFormat() : nullptr; }
  // Offers the format to all objects that need its line counts, and ends that.
  void enter(YcFormat& format);
  void loseFormat(const YcFormat& format);

  void fields(Fields& fields) override;

 private:
  Ref<YcFormatTemplate> template_;
  LineCounts counts_;
};

// Has one object evaluated again when an entry changes that its flexible fields show.
class YcFormatDCChangeFunctor : public YcDCChangeFunctor {
  KL_CLASS(1516)

 public:
  static constexpr ClassId oldClassId = 1515;
  using Entries = std::vector<std::pair<YcStoredDC*, int>>;

  // Those of files have no user.
  explicit YcFormatDCChangeFunctor(FormatUser* user = nullptr) : user_(user) {}
  ~YcFormatDCChangeFunctor() noexcept override { watch({}); }

  void watch(Entries entries);  // in place of the last ones

  void entryChanged(YcDataContainer& container, int index) override;
  void containerDeleted(YcDataContainer& container) override;
  void fields(Fields& fields) override;

 private:
  FormatUser* user_;
  Entries entries_;
};

// The shared node format and its copies in files of before April 2003. Once loaded they are plain
// node formats.
class YcNodeFormatOriginal : public YcNodeFormat {
 public:
  static constexpr ClassId storedId = 1514;
  using YcNodeFormat::YcNodeFormat;
  void fields(Fields& fields) override;
};

class YcNodeFormatCopy : public YcNodeFormat {
 public:
  static constexpr ClassId storedId = 1512;
  using YcNodeFormat::YcNodeFormat;
  void fields(Fields& fields) override;
};

}  // namespace engine
