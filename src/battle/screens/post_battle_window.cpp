#include "battle/screens/post_battle_window.h"

#include "battle/screens/lose_hint.h"
#include "cards/card_info_utils.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "figure/visual.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate, Lib::Ui::UiManager;
using Vis::ResultStatus;

static void SetFaceExpression(const Ref<Engine::Animator>& body, Vis::Face face) {
  if (Ref<Vis::Visual> figure = body ? body->Get<Vis::Visual>() : nullptr) figure->SetMood(face);
}

// ---------- The score of one side

void ScoreItem::Init(const std::string& name, int trophies) {
  PlayerName->SetText(name);
  TrophiesPanel->SetActive(trophies != 0);
  TrophiesLabel->SetText((trophies > 0 ? "+" : "") + TextUtils::GetNumberWithSpacing(trophies));
  for (const Ref<Engine::Object>& slot : CrownSlots) slot->Child(0)->SetActive(false);  // The first child is the crown.
}

void ScoreItem::SetTitle(const std::string& text) {
  WinnerLabelContainer->SetActive(false);
  Label->SetText(text);
}

void ScoreItem::ShowOutcome(bool hasWon) {
  Ref<Engine::Animator> body = Summoner->FigureSlot->SpriteAnimator();
  if (body) body->Play(hasWon ? "Summon" : "Dazed");  // The summoning gesture doubles as cheering.
  SetFaceExpression(body, hasWon ? Vis::Face::Happy : Vis::Face::Beaten);
  Dazed->SetActive(!hasWon);
}

Engine::Coroutine ScoreItem::SetCrownsWithAnimation(int crowns, float delay, bool withBells) {
  for (size_t i = 0; i < CrownSlots.size() && int(i) < crowns; i++) {
    CrownSlots[i]->Child(0)->SetActive(true);  // The first child is the crown.
    if (withBells) Lib::Snd::SoundManager::Current()->PlayNote("CrownSet", int(i) + 1);
    else Lib::Snd::SoundManager::Current()->PlaySfx("CrownDrops");
    co_await Engine::Seconds(delay);
  }
}

// ---------- The rewards

void PostBattleRewardItem::ShowChest(const std::string& chestType, bool allSlotsFull) {
  SetImage(UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + chestType), allSlotsFull);
  Label->SetText(allSlotsFull ? Translate("STR_CHEST_SLOTS_FULL") : TextUtils::GetChestType(chestType));
}

void PostBattleRewardItem::ShowCoins(int count) {
  SetImage(Engine::World::Current().Assets.Load<const Engine::Sprite>("Sprites/Shop/shop_coins_pack"),
           /*grayScale*/ false);
  constexpr int iconPercent = 130;  // Relative to the size of the text.
  Label->SetText(TextUtils::GetTagForInlineSprite("ico_coins", iconPercent) + " " +
                 TextUtils::GetNumberWithSpacing(count));
}

void PostBattleRewardItem::SetImage(Ref<const Engine::Sprite> sprite, bool grayScale) {
  Image->SetSprite(std::move(sprite));
  Ref<const Engine::Material> material =
      grayScale ? UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale") : nullptr;
  Image->SetMaterial(material);
  Bg->SetMaterial(material);
}

// ---------- The window

void PostBattleView::Init(const std::any& param) {
  Window::Init(param);
  MakeFullscreen();
  MainAnimator->Play("PostBattleScreen");
  MainAnimator->Speed = 0;  // Shows only the first frame until StartAnimatedIntro runs.
  WinnerFXContainer->SetActive(false);
}

void PostBattleView::SetTitle(const std::string& text) {
  TitleLabel->Owner()->SetActive(!text.empty());
  TitleLabel->SetText(text);
}

void PostBattleController::Created() {
  WindowController::Created();
  view = Get<PostBattleView>();
  DestroyOnSceneLoad = false;
  view->OpenFinished.Add(this, [this](Lib::Ui::Window&) { Engine::Run(this, StartAnimatedIntro()); });
}

void PostBattleController::Init(const std::any& newParam) {
  param = std::any_cast<const Params&>(newParam);
  const Vis::BattleResult& result = *param.BattleResult;
  const Usr::Data::UserProfile& player = Player().Profile;
  bool isLost = result.Status == ResultStatus::Lost;
  InitTitles();
  view->PnlLoseHint->SetActive(isLost);
  if (isLost) view->LblLoseHint->SetText(Translate(GetText(ChooseLoseHint(result))));
  PlayerScoreItem->Init(TextUtils::GetOwnName(player.Name), result.Trophies);
  PlayerScoreItem->Summoner->Show(player.Customization.BodyId);
  EnemyScoreItem->Init(param.EnemyName, /*trophies*/ 0);
  EnemyScoreItem->Summoner->ShowOtherPlayer(param.EnemyCustomization);
  ShowResultScene();
  ShowCheeringUnits();
  ShowRewardItems();
  view->PnlButtons->SetActive(true);
  // Live events have no rematch here, because RematchAction can't start their battles.
  bool isEvent = param.BattleResult->PostBattleModel->InputBattleParams->Arena == Db::Globals::EVENT;
  view->RematchButton->Owner()->SetActive(isLost && IsPveBattle() && !isEvent);
  view->RematchButton->Clicked.Clear();
  view->RematchButton->Clicked.Add(this, [this] { param.RematchAction(); });
  view->OkButton->Clicked.Clear();
  view->OkButton->Clicked.Add(this, [this] {
    view->PnlButtons->SetActive(false);
    view->PnlLoseHint->SetActive(false);  // Replaced by the loading bar.
    param.ContinueAction();
  });
}

// Puts the winner in front. After a draw, neither side is in front.
void PostBattleController::ShowResultScene() {
  ResultStatus status = param.BattleResult->Status;
  Ref<Engine::Object> resultScene = view->DrawScene;
  if (status == ResultStatus::Won) resultScene = view->WonScene;
  if (status == ResultStatus::Lost) resultScene = view->LostScene;
  for (const Ref<Engine::Object>& scene : {view->WonScene, view->LostScene, view->DrawScene})
    scene->SetActive(scene == resultScene);
  PlayerScoreItem->Owner()->SetParent(resultScene->Find("PlayerSlot"), Engine::KeepTransform::Local);
  EnemyScoreItem->Owner()->SetParent(resultScene->Find("EnemySlot"), Engine::KeepTransform::Local);
}

// After a victory, shows some units of the team beside the player's summoner. Spells and units that can't walk are left
// out.
void PostBattleController::ShowCheeringUnits() {
  cheeringUnits.clear();
  std::vector<Ref<CardSpriteLoader>> slots = view->WonScene->FindAllInChildren<CardSpriteLoader>();
  for (const Ref<CardSpriteLoader>& slot : slots) slot->Reset();
  if (param.BattleResult->Status != ResultStatus::Won) return;
  int order =
      Get<Engine::Canvas>()->SortingCanvas()->Order + SummonerStage::WindowOrderOffset / 2;  // Behind the summoner.
  for (const Usr::Data::CardInfo* card : Player().CurrentTeam()) {
    if (cheeringUnits.size() == slots.size()) break;
    if (!card || StatsUtils::IsSpell(card->Definition()) || card->Definition().MovementSpeed <= 0) continue;
    const Ref<CardSpriteLoader>& slot = slots[cheeringUnits.size()];  // The next free slot.
    cheeringUnits.push_back(slot);
    Engine::Run(slot, slot->LoadPortraitAnimation(&card->Definition(), card->Stars(), /*delay*/ 0, {}, order));
  }
}

void PostBattleController::ShowRewardItems() {
  auto createItem = [this] {
    return Engine::Instantiate(RewardItemPrefab, view->RewardItems)->Get<PostBattleRewardItem>();
  };
  const Rewards& rewards = param.RewardItems;
  if (!rewards.ChestType.empty()) createItem()->ShowChest(rewards.ChestType, rewards.AllSlotsFull);
  if (rewards.Coins > 0) createItem()->ShowCoins(rewards.Coins);
}

// Sets the titles, such as "Winner". If the battle counted crowns, the title is above the winner, and only a draw has a
// title for the whole window.
void PostBattleController::InitTitles() {
  ResultStatus status = param.BattleResult->Status;
  auto getTitle = [&](ResultStatus winningStatus) {
    return param.HasCrowns && status == winningStatus ? Translate("STR_WINNER") : "";
  };
  PlayerScoreItem->SetTitle(getTitle(ResultStatus::Won));
  EnemyScoreItem->SetTitle(getTitle(ResultStatus::Lost));
  if (!param.HasCrowns) view->SetTitle(Translate(HasWon() ? "STR_WINNER" : "STR_LOOSER"));
  else view->SetTitle(status == ResultStatus::Draw ? Translate("STR_DRAW") : "");
}

// Despite its name, also returns true for battles against other players outside the arena, such as those on the map.
bool PostBattleController::IsPveBattle() const {
  const Vis::PostBattleModel& battle = *param.BattleResult->PostBattleModel;
  Battle::BattleModes mode = battle.BattleRecord.Mode;
  bool isInArena = battle.InputBattleParams->Arena == Db::Globals::FIRST_ARENA;
  return mode == Battle::BattleModes::Pve || (mode == Battle::BattleModes::Pvp && !isInArena);
}

Engine::Coroutine PostBattleController::StartAnimatedIntro() {
  const Vis::BattleResult& result = *param.BattleResult;
  int playerCrowns = result.PlayerCrowns, enemyCrowns = result.EnemyCrowns;
  // PlayerCrowns belongs to the left summoner, EnemyCrowns to the right one. With FlippedSides, the player is on the
  // right.
  if (result.PostBattleModel->BattleRecord.FlippedSides) std::swap(playerCrowns, enemyCrowns);
  co_await Engine::Seconds(InitialDelay);
  view->MainAnimator->Speed = 1;
  co_await Engine::Until([this] { return view->MainAnimator->State().NormalizedTime >= 1; });
  co_await Engine::Seconds(AfterMainAnimationDelay);

  auto showCrowns = [this](const Ref<ScoreItem>& side, int crowns) {
    return Engine::Run(side, side->SetCrownsWithAnimation(crowns, CrownsDelay, HasWon()));
  };
  // The winner's crowns appear first. After a draw, both sides' crowns appear at the same time.
  bool isDraw = result.Status == ResultStatus::Draw;
  Engine::CoroutineHandle winnerCrowns = showCrowns(Winner(), HasWon() ? playerCrowns : enemyCrowns);
  if (!isDraw) {
    co_await winnerCrowns;
    co_await Engine::Seconds(PlayerEnemyCrownsDelay);
  }
  Engine::CoroutineHandle loserCrowns = showCrowns(Loser(), HasWon() ? enemyCrowns : playerCrowns);
  co_await loserCrowns;
  if (isDraw) co_return;
  Engine::CallLater(this, WinnerLabelDelay, [this] { Winner()->WinnerLabelContainer->SetActive(param.HasCrowns); });
  Engine::CallLater(this, WinneFXDelay, [this] { view->WinnerFXContainer->SetActive(HasWon()); });
  co_await Cheer();
}

Engine::Coroutine PostBattleController::Cheer() {
  constexpr float pauseDuration = 0.9f, jumpInterval = 0.3f;  // Seconds. The units jump one after the other.
  constexpr size_t maxUnits = 3;
  Loser()->ShowOutcome(false);
  while (true) {
    Winner()->ShowOutcome(true);
    for (const Ref<CardSpriteLoader>& unit : cheeringUnits) {
      co_await Engine::Seconds(jumpInterval);
      Ref<Engine::Animator> body = unit->PortraitUi->SpriteAnimator();
      if (body) body->Play("Summon");
      SetFaceExpression(body, Vis::Face::Happy);
    }
    // Each round takes the same amount of time no matter how many units cheer, so that the winning summoner keeps a
    // steady rhythm.
    co_await Engine::Seconds(pauseDuration + jumpInterval * float(maxUnits - cheeringUnits.size()));
  }
}

}  // namespace App::Ui
