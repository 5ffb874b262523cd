/*
 * Checks the object pools that the resource manager uses to instantiate and destroy prefabs.
 * Copies are taken from a pool, returned to it and reused, while the pool grows, shrinks, is
 * released or loses objects that were destroyed elsewhere. The fixture's Card component counts its
 * resets. Destroyed objects disappear with the next frame, so tests run one before they check for
 * them.
 */
#include "game.h"

using namespace Lib::Res;
using Engine::Object;

namespace {

struct PoolTest : ResourceTest {
  PoolTest() {
    // The prefab names this class in its JSON, so the class has to be registered first.
    world.Classes.Add<Card>();
    card = Template("Card", R"({"Card": {}})");
  }

  struct Card final : PoolableGameObject {
    int Resets = 0;
    void Reset() override { Resets++; }
  };
  Ref<Object> card;
  ObjectPool& pools = *res->ObjectPool;
};

}  // namespace

TEST_F(PoolTest, ReusesReturnedObjects) {
  // The pool begins with two copies and may have three, so the third Instantiate adds one to it.
  EXPECT_TRUE(pools.CreatePool(card, 2, 3));
  MicroPool& pool = *pools.GetMicroPool(card);
  Ref<Object> a = res->Instantiate(card), b = res->Instantiate(card), c = res->Instantiate(card);
  EXPECT_TRUE(a->IsActive());
  EXPECT_EQ(pool.TotalCount(), 3);
  Ref<Object> extra = res->Instantiate(card);  // The pool is full, so this copy doesn't belong to it.
  EXPECT_EQ(pool.TotalCount(), 3);
  EXPECT_EQ(extra->Name, "Card");

  c->Name = "archer";
  // The second return of c must change nothing: it is reset once, and counted once among the three
  // free copies.
  for (const Ref<Object>& one : {a, b, c, c, extra}) res->DestroyGameObject(one);
  Frames(1);
  EXPECT_FALSE(extra);
  EXPECT_EQ(c->Get<Card>()->Resets, 1);
  EXPECT_FALSE(c->IsActive());
  EXPECT_EQ(pool.FreeCount(), 3);
  // A free copy that already has the requested name is preferred, and that is c. The next call
  // finds no such copy, and gets a, which was returned first.
  EXPECT_EQ(res->Instantiate(card, true, "archer"), c);
  EXPECT_EQ(res->Instantiate(card, true, "archer"), a);
}

TEST_F(PoolTest, ForgetsDestroyedObjects) {
  pools.CreatePool(card, 2);
  Ref<Object> panel = Object::New("Panel");
  res->Instantiate(card)->SetParent(panel);
  // The copy is destroyed along with its parent instead of being returned, so the pool has to
  // forget it.
  panel->Destroy();
  Frames(1);
  EXPECT_EQ(pools.GetMicroPool(card)->TotalCount(), 1);
}

TEST_F(PoolTest, SurvivesSceneChanges) {
  world.Assets.AddText("Scenes/Game.json", R"({"children": []})");
  Ref<Object> unit = Template("Unit");
  // This pool is created before there is a PoolTransform, and the one for unit after it. Both have
  // to outlive the scene.
  pools.CreatePool(card, 1);
  pools.PoolTransform = Object::New("ObjectPool");
  pools.PoolTransform->Keep();
  res->Owner()->Keep();
  pools.CreatePool(unit, 1);
  Ref<Object> taken = res->Instantiate(unit);
  EXPECT_FALSE(taken->Parent());
  world.LoadScene("Game");
  Frames(2);
  EXPECT_TRUE(taken);
  EXPECT_EQ(pools.GetMicroPool(card)->FreeCount(), 1);
  res->DestroyGameObject(taken);
  EXPECT_EQ(taken->Parent(), pools.PoolTransform);
}

TEST_F(PoolTest, CanGrowShrinkAndBeReleased) {
  pools.CreatePool(card, 2);
  MicroPool& pool = *pools.GetMicroPool(card);
  pool.PoolInstances(2);
  Ref<Object> taken = res->Instantiate(card);
  // The pool has 2 + 2 = 4 copies here, one of them in use, so 4 - 2 + 3 = 5. The result is false
  // because the prefab already has a pool.
  EXPECT_FALSE(pools.CreatePool(card, 5, 5));  // Destroys two copies and creates three.
  EXPECT_EQ(pool.TotalCount(), 5);
  EXPECT_EQ(pool.InitialCount, 2);
  EXPECT_TRUE(taken);

  EXPECT_FALSE(pools.Release("unit"));
  // The names passed are those to keep, in upper or lower case. Four of the five copies are free.
  pools.ReleaseAll({"cArd"});
  EXPECT_EQ(pools.Stats().at(0).Free, 4);
  // Releasing a pool also destroys the copies that are in use.
  EXPECT_TRUE(pools.Release("CARD"));
  Frames(1);
  EXPECT_FALSE(taken);
  EXPECT_FALSE(pools.GetMicroPool(card));
}

TEST_F(PoolTest, AcceptsExistingObjects) {
  std::vector<Ref<Object>> made = {res->Instantiate(card), res->Instantiate(card)};
  EXPECT_TRUE(pools.CreatePool(card, made));
  EXPECT_EQ(pools.GetMicroPool(card)->InitialCount, 2);
  EXPECT_EQ(res->Instantiate(card), made[0]);
  // This prefab has no PoolableGameObject, which a pool requires.
  EXPECT_THROW(pools.CreatePool(Template("Stone", "{}"), 1), Error);
}

TEST_F(PoolTest, DoesntGrowOverTenBattles) {
  std::vector<Ref<Object>> units;
  for (int i = 0; i < 12; i++) units.push_back(Template("Unit" + std::to_string(i)));
  size_t before = 0;
  for (int battle = 0; battle < 10; battle++) {
    for (const Ref<Object>& unit : units) pools.CreatePool(unit, 4);
    for (int wave = 0; wave < 30; wave++) {
      std::vector<Ref<Object>> field;
      // Of 40 units, the first four prefabs get four each and the other eight get three, so pools
      // of four suffice.
      for (int i = 0; i < 40; i++) field.push_back(res->Instantiate(units[size_t(i % 12)]));
      for (const Ref<Object>& one : field) res->DestroyGameObject(one);
      Frames(1);
    }
    if (battle == 0) before = world.Roots().size();
    EXPECT_EQ(world.Roots().size(), before);
  }
}
