#include "battle/view/boss_taunts.h"

#include <array>

#include "battle/sim/battle_logic.h"
#include "battle/sim/event_reporter.h"
#include "battle/view/battle_visual.h"
#include "battle/view/sound_handler.h"
#include "battle/view/speech_bubble.h"
#include "data/data.h"
#include "data/globals.h"
#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "figure/prototype.h"
#include "res/text_manager.h"
#include "ui/game.h"

namespace App::Vis {

namespace {

constexpr int TauntDuration = 4;     // In seconds of battle time.
constexpr int MinTauntInterval = 6;  // In seconds, from the start of one taunt to the start of the next.

// The numbers of the "STR_BOSS_TAUNT_..." texts for each occasion.
constexpr std::array<std::string_view, 5> playerHit = {"1", "2", "3", "4", "10"};
constexpr std::array<std::string_view, 4> opponentHit = {"5", "6", "7", "8"};
constexpr std::array<std::string_view, 5> playerHalf = {"9", "11", "12", "13", "14"};
constexpr std::array<std::string_view, 4> opponentHalf = {"15", "16", "17", "18"};
constexpr std::array<std::string_view, 5> playerLost = {"19", "20", "21", "22", "23"};
constexpr std::array<std::string_view, 4> opponentSpell = {"24", "25", "26", "27"};
constexpr std::array<std::string_view, 4> opponentLegendary = {"28", "29", "30", "31"};

}  // namespace

void BossTauntsController::Init(Ref<IBattleSession> session, Visual& player, Visual& enemy) {
  battleSession = session;
  enemySummoner = &enemy;
  constexpr float cameraDelay = 1.2f;  // Seconds until the camera has reached its initial position.
  Engine::CallLater(&enemy, cameraDelay, [self = Ref(this)] {
    // A new boss speaks during its introduction, which pauses the battle.
    if (self && self->battleSession && !self->battleSession->IsPaused()) self->PlayVoice();
  });
  if (!CanActivate()) return;  // In other battles, the boss greets the player, but doesn't taunt them.
  player.OnVisualHit.Add(this, [this](Visual&, float health) { OnHit(playerTaunts, health, playerHit, playerHalf); });
  enemy.OnVisualHit.Add(this,
                        [this](Visual&, float health) { OnHit(opponentTaunts, health, opponentHit, opponentHalf); });
  Battle::EventReporter& events = session->BattleLogic()->Events;
  events.OnLoss.Add(this, [this](Battle::MissionRecord&) { ShowTaunt(playerLost); });
  events.OnEnemySkillUsed.Add(this, [this](const std::string&, float) { ShowTaunt(opponentSpell); });
  events.OnUnitCreated.Add<&BossTauntsController::OnUnitCreated>(this);
}

// Returns true if the boss taunts the player: in live events, and in missions that have a reward icon on the map.
bool BossTauntsController::CanActivate() const {
  std::shared_ptr<PreBattleModel> battle = battleSession->BattleParams();
  std::string arena = battle ? battle->Arena : "";
  if (arena == Db::Globals::EVENT) return true;
  bool isOnMap = battleSession->BattleMode() == Battle::BattleModes::Pve ||
                 arena == battleSession->BattleConfig()->Data.Globals.MapArena;
  const Db::Mission* mission = battleSession->CurrentMission();
  bool hasRewardIcon = mission && !mission->MapIcon.empty();
  return isOnMap && hasRewardIcon;
}

void BossTauntsController::OnHit(ShownTaunts& shownTaunts, float health, Texts firstHitTexts, Texts halfHealthTexts) {
  if (health <= 0) return;  // No taunt for the fatal hit.
  if (!shownTaunts.AtFirstHit) {
    shownTaunts.AtFirstHit = true;
    ShowTaunt(firstHitTexts);
  } else if (!shownTaunts.AtHalfHealth && health <= 0.5f) {
    shownTaunts.AtHalfHealth = true;
    ShowTaunt(halfHealthTexts);
  }
}

void BossTauntsController::OnUnitCreated(Battle::IVisualUnit* unit, Battle::IVisualUnit* summoner) {
  auto* unitVisual = dynamic_cast<Visual*>(unit);
  auto* summonerVisual = dynamic_cast<Visual*>(summoner);
  if (!unitVisual || !unitVisual->Prototype) return;
  if (!summonerVisual || summonerVisual->Side != Battle::CombatSide::Enemy) return;
  const auto* definition = battleSession->BattleConfig()->Data.Units.Find(unitVisual->Prototype->Id());
  if (definition && (definition->Rarity == "Ultimate" || definition->Rarity == "Legendary"))
    ShowTaunt(opponentLegendary);
}

void BossTauntsController::ShowTaunt(Texts texts) {
  if (Engine::Time.Now <= nextTauntTime || !enemySummoner) return;
  nextTauntTime = Engine::Time.Now + MinTauntInterval;
  Ref<Engine::Object> speechPoint = enemySummoner->Poi("speech");
  Ref<Engine::Object> original = Engine::World::Current().Templates.Load("Prefabs/Battle/Taunts/SpeechBubble");
  if (!speechPoint || !original) return;
  // The previous bubble can still be there, for example if the battle was paused in the meantime.
  if (auto previous = speechPoint->FindInChildren<BattleSpeechBubble>()) previous->Owner()->Destroy();
  std::string key = "STR_BOSS_TAUNT_" + std::string(Engine::Random.Pick(texts));
  Ref<BattleSpeechBubble> bubble = Engine::Instantiate(original)->Get<BattleSpeechBubble>();
  bubble->Init(speechPoint);
  PlayVoice();
  bubble->ShowTxt(Game().TextManager->GetText(key), TauntDuration, battleSession, /*isPlayer*/ false);
}

void BossTauntsController::PlayVoice() const {
  BattleVisual* battle = battleSession->BattleVisual();
  if (battle && battle->SoundHandler && enemySummoner) battle->SoundHandler->OnSpeech(*enemySummoner);
}

void BossIntroController::Set(const std::string& bossId) {
  // Centres the name on the visible part of the ribbon, and shrinks it if it is too long. In these coordinates, the
  // view is 2 units high.
  constexpr float margin = 0.11f, widthLeftOfPivot = 1.5f;
  float ribbonX = textContainer->Parent()->LocalPosition().x;
  float left = ribbonX - widthLeftOfPivot, right = Engine::Screen.Aspect(), maxWidth = right - left - 2 * margin;
  textContainer->SetLocalX((left + right) / 2 - ribbonX);
  for (const Ref<Engine::WorldText>& name :
       textContainer->FindAllInChildren<Engine::WorldText>(Engine::Include::Inactive)) {
    name->Owner()->SetActive(name->Owner()->Name == bossId + "Text");
    if (float width = name->TextSize().x; width > maxWidth) name->Owner()->SetLocalScale(maxWidth / width);
  }
}

}  // namespace App::Vis
