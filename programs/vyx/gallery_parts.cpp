// Shows small parts of the game's screens, with sample data.
#include "arena/arena_card.h"
#include "arena/league_reward.h"
#include "data/user.h"
#include "engine/canvas/label.h"
#include "events/booster_strip.h"
#include "gallery.h"
#include "progress/arena_utils.h"
#include "quests/quest_item.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

using namespace App::Ui;

namespace {

// Fills widgets that already exist in the scene, once, when the component starts. It finds them
// below its own object by type or by path, so renaming an object under "Rows" also means changing
// the path here.
class GalleryParts final : public Engine::Component {
public:
  void Started() override {
    int64_t now = TimeUtils::UnixTimeNowMilliseconds();
    auto boosters = Owner()->FindInChildren<BoostersController>();
    // The durations are in seconds and become absolute end times in milliseconds: 90'000 s is 25
    // hours, and 3 s runs out while one watches. The product is computed as an int, so the longest
    // duration, 1'900'000 s or about 22 days, just fits, but 2'200'000 s would overflow.
    for (auto [effect, seconds] : {std::pair("CoinBoost", 90'000),
                                   {"DropBoost", 7'000},
                                   {"XPBoost", 3},
                                   {"monthly", 1'900'000},
                                   {"DropBoost", 8'000}})
      boosters->AddBooster({.EffectType = effect, .LastsUntil = now + seconds * 1000});

    auto quest = [this](const char* name) {
      return Owner()->FindPath(std::string("Rows/Quests/") + name)->Get<QuestItem>();
    };
    // All four get the counter 2 of 5. "Locked" gets no state below, so it shows the one it starts
    // with.
    for (const char* name : {"Locked", "Running", "Ready", "Done"}) quest(name)->SetCounter(2, 5);
    quest("Running")->SetState(QuestItem::State::Running);
    quest("Running")->ShowFightBtn();
    quest("Ready")->SetState(QuestItem::State::ForClaim);
    quest("Done")->SetState(QuestItem::State::Claimed);

    for (const auto& card : Owner()->FindAllInChildren<ArenaCardController>()) {
      card->SelectAction = [this](ArenaCardController& chosen) {
        Owner()->FindPath("Rows/Leagues/Chosen")->Get<Engine::Label>()->SetText(chosen.Owner()->Name);
      };
    }
    App::Db::LeagueDefinition league{.End = 449, .LeagueVictoryCard = "Knight1", .LeagueVictoryCardAmount = "10"};
    Owner()->FindInChildren<LeagueRewardController>()->Init(league, true);
  }
};

}  // namespace

void RegisterGalleryParts(Engine::ComponentRegistry& classes) { classes.Add<GalleryParts>(); }
