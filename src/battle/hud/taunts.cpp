/*
 * Lets the players of a real-time match send each other short texts and emoticons.
 * InitSpeechBubble has to run first, since it stores the session and both summoners and connects
 * the buttons. A click on a taunt shows it at once and hands it to the battle logic, while the
 * opponent's taunts arrive as events in OnTaunt. Both paths end in ShowSpeechBubble, which keeps
 * one bubble for each side and reuses it.
 */
#include "battle/hud/taunts.h"

#include <algorithm>
#include <cctype>

#include "battle/sim/battle_logic.h"
#include "engine/core/world.h"
#include "figure/visual.h"
#include "res/sound_manager.h"
#include "ui/text_ext.h"

namespace App::Ui {

namespace {

constexpr int TauntDuration = 4;  // Seconds of battle time.

// Returns true if the name only contains letters, digits, "_" and "-". Prevents path traversal, because the name comes
// from another player and becomes part of a path.
bool IsSafeFileName(const std::string& name) {
  // An empty name needs its own check, because all_of accepts an empty range. The parameter is an
  // unsigned char because std::isalnum is undefined for negative values other than EOF. For
  // example, "../x" fails at its first dot.
  return !name.empty() &&
         std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; });
}

}  // namespace

void TauntController::Created() {
  PnlSpeechBubble->SetActive(false);
  BtnTaunt->Owner()->SetActive(false);
}

void TauntController::InitSpeechBubble(Vis::IBattleSession& session, Ref<Vis::Visual> player, Ref<Vis::Visual> enemy) {
  battleSession = &session;
  playerSummoner = player;
  enemySummoner = enemy;
  // In other modes the taunt button stays hidden, as Created left it.
  if (session.BattleMode() != Battle::BattleModes::Sync) return;
  session.BattleLogic()->Events.OnTaunt.Add<&TauntController::OnTaunt>(this);
  BtnTaunt->Owner()->SetActive(true);
  BtnTaunt->Clicked.Add<&TauntController::ShowHideSpeakBubble>(this);
  SpeechBubbleCloser->Clicked.Add<&TauntController::ShowHideSpeakBubble>(this);
  PnlSpeechBubble->Get<AnimationHelpController>()->OnAnimEnd = [this] {
    BtnTaunt->Owner()->SetActive(true);
    PnlSpeechBubble->SetActive(false);
  };
  // Created has already hidden the panel, so inactive buttons must be included. The object name of
  // each button serves as its taunt ID.
  for (const Ref<Lib::Ui::Comp::CButton>& button :
       PnlSpeechBubble->FindAllInChildren<Lib::Ui::Comp::CButton>(Engine::Include::Inactive)) {
    if (button != SpeechBubbleCloser)
      button->Clicked.Add(this, [this, taunt = button->Owner()->Name] { OnTauntClick(taunt); });
  }
}

void TauntController::ShowHideSpeakBubble() {
  // Closing only starts the animation. OnAnimEnd then hides the panel and brings the taunt button
  // back.
  if (PnlSpeechBubble->IsActive()) return PnlSpeechBubble->Get<Engine::Animator>()->Trigger("Close");
  BtnTaunt->Owner()->SetActive(false);
  PnlSpeechBubble->SetActive(true);
  Lib::Snd::SoundManager::Current()->PlaySfx("TauntOpen");
}

void TauntController::OnTauntClick(const std::string& tauntId) {
  // The panel is open when a taunt is clicked, so this toggle closes it.
  ShowHideSpeakBubble();
  ShowSpeechBubble(/*fromEnemy*/ false, tauntId);
  battleSession->BattleLogic()->PlayerTaunt(tauntId);
}

// Shows the opponent's taunts. The player's own taunts are already visible.
void TauntController::OnTaunt(int summonerId, const std::string& tauntId) {
  if (summonerId == battleSession->BattleLogic()->Other()) ShowSpeechBubble(/*fromEnemy*/ true, tauntId);
}

void TauntController::ShowSpeechBubble(bool fromEnemy, const std::string& tauntId) {
  Engine::Templates& templates = Engine::World::Current().Templates;
  bool isText = tauntId.starts_with("STR_");
  Ref<Engine::Object> emoticon;
  if (!isText && IsSafeFileName(tauntId) && tauntId != "SpeechBubble")  // The folder also contains the bubble itself.
    emoticon = templates.Load("Prefabs/Battle/Taunts/" + tauntId);
  // An ID that is neither a text key nor a loadable emoticon is dropped here, before a bubble is
  // created for it.
  if (!isText && !emoticon) return;

  // These are references to the members, so a bubble created below is stored for the next taunt
  // from the same side.
  Ref<Vis::BattleSpeechBubble>& bubble = fromEnemy ? enemySpeechBubble : playerSpeechBubble;
  const Ref<Vis::Visual>& summoner = fromEnemy ? enemySummoner : playerSummoner;
  if (!bubble) {
    bubble = Engine::Instantiate(templates.Load("Prefabs/Battle/Taunts/SpeechBubble"))->Get<Vis::BattleSpeechBubble>();
    Ref<Engine::Object> speechPoint = summoner ? summoner->Poi("speech") : nullptr;
    if (speechPoint) bubble->Init(speechPoint);
  }
  Ref<Vis::IBattleSession> session = Engine::World::Current().Get<Vis::IBattleSession>(Engine::Include::Inactive);
  if (isText) bubble->ShowTxt(Lib::Ui::Translate(tauntId), TauntDuration, session, !fromEnemy);
  else bubble->ShowEmoticon(Engine::Instantiate(emoticon), TauntDuration, session, !fromEnemy);
  Lib::Snd::SoundManager::Current()->PlaySfx("TauntSent");
}

}  // namespace App::Ui
