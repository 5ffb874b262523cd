#include "battle/effects/blast_effect.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "engine/core/frame_time.h"
#include "engine/draw/world_text.h"
#include "figure/visual.h"
#include "ui/text_ext.h"

namespace App::Vis {

// Units can lose their health a little before or after the visible explosion.
void BlastEffect::Update(BaseEffect& effect, float seconds) {
  constexpr float before = 0.05f, after = 0.15f;
  float since = seconds - Start;
  if (since < 0 || since > after) return;
  float middle = Owner()->Position().x, reach = Reach * std::abs(Owner()->Scale().x);
  for (const Ref<Visual>& body : effect.Manager().Fighters()) {
    bool isMeant = IsForAll ? !body->IsDead() && body != effect.AttachedBody() : body->SinceHurt() <= since + before;
    // Bodies can be drawn beside their position in the simulation. It is enough if one of the two is in range.
    float away = std::min(std::abs(body->Position - middle), std::abs(body->Position + body->LaneOffset() - middle));
    if (!isMeant || away > reach || std::ranges::find(thrown, body->Id) != thrown.end()) continue;
    thrown.push_back(body->Id);
    body->Throw(Height, middle);
  }
}

void WordEffect::Run(BaseEffect& effect) {
  Ref<Engine::WorldText> word = Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive);
  isShown = effect.Manager().TryClaimWord();
  word->Owner()->SetActive(isShown);
  if (isShown) word->Value = Lib::Ui::Translate(Text);
}

// Keeps the word readable on both sides, and within the view.
void WordEffect::Update(BaseEffect& effect, float seconds) {
  constexpr float pop = 0.15f, stays = 0.65f, goes = 0.2f;
  if (!isShown) return;
  Ref<Engine::WorldText> word = Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive);
  Vector3 around = word->Owner()->Parent()->Scale();
  if (around.x == 0 || around.y == 0) return;
  float size = seconds < pop ? Lerp(1.4f, 1.f, seconds / pop) : 1;
  word->Owner()->SetLocalScale({size / around.x, size / around.y, 1});
  word->Owner()->SetRotation(6);
  Ref<Engine::Camera> camera = ScreenEffects::FindCamera(effect.Manager().CurrentEnv());
  if (camera) {
    Rect view = camera->View();
    float half = 0.75f * word->TextSize().x, x = word->Owner()->Parent()->Position().x;
    word->Owner()->SetX(std::clamp(x, view.x + half, std::max(view.x + half, view.x + view.width - half)));
  }
  word->Color.a = std::clamp(1 - ((seconds - stays) / goes), 0.f, 1.f);
}

}  // namespace App::Vis
