/*
 * Compares kindCast with dynamic_cast for up, down and cross casts, in changing order so that an
 * answer for one class cannot be passed off for another.
 */
#include "foundation/core/kind_cast.h"

#include <gtest/gtest.h>

#include "foundation/core/object.h"

namespace foundation {
namespace {

struct Shape : KlObject {};
// The second base lies at an address of its own, so casts to and from KlRObj have to adjust the
// pointer.
struct Named : Shape, KlRObj {};
struct Circle : Named {};
struct Line : Shape {};

struct AsksWhileItIsMade : KlObject {
  AsksWhileItIsMade();
  bool wasWhole;
};
struct Whole : AsksWhileItIsMade {};
// In this constructor the object is still an AsksWhileItIsMade. The same address is a Whole a
// moment later, so the first answer must not be kept for it.
AsksWhileItIsMade::AsksWhileItIsMade()
    : wasWhole(kindCast<Whole>(static_cast<KlObject*>(this)) != nullptr) {}

TEST(KindCast, AnswersLikeDynamicCastWhicheverClassesComeInTurn) {
  Local<Shape> shape;
  Local<Named> named;
  Local<Circle> circle;
  Local<Line> line;
  KlObject* const objects[] = {&circle, &line, &named, nullptr, &shape, &line, &circle, &named};
  for (int round = 0; round < 2; ++round) {
    for (KlObject* const object : objects) {
      EXPECT_EQ(kindCast<Named>(object), dynamic_cast<Named*>(object));
      EXPECT_EQ(kindCast<const Line>(object), dynamic_cast<const Line*>(object));
      EXPECT_EQ(kindCast<KlRObj>(object), dynamic_cast<KlRObj*>(object));
      EXPECT_EQ(kindCast<KlObject>(object), object);
    }
  }
  KlRObj* const part = &circle;
  EXPECT_EQ(kindCast<Circle>(part), &circle);
  EXPECT_EQ(kindCast<KlObject>(part), &circle);
}

TEST(KindCast, TellsTheStagesOfAnObjectApart) {
  for (int time = 0; time < 3; ++time) {
    Local<Whole> whole;
    EXPECT_FALSE(whole.wasWhole);
    EXPECT_EQ(kindCast<Whole>(static_cast<KlObject*>(&whole)), &whole);
  }
}

}  // namespace
}  // namespace foundation
