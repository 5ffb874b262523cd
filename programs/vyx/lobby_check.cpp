#include "lobby_check.h"

#include <fmt/format.h>

#include "arena/league_list.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "player/main_hud_controller.h"
#include "services/deep_linker.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

using namespace App;
using Lib::Ui::UiManager;

static Ref<Engine::Canvas> FindHiddenCanvas(const Engine::Object& object) {
  Ref<Engine::Canvas> canvas = object.FindInParents<Engine::Canvas>();
  while (canvas && canvas->IsEnabled()) canvas = canvas->Owner()->FindInParents<Engine::Canvas>(Engine::From::Parent);
  return canvas;
}

// Finds sprites or particles that are visible although their page is hidden. A canvas doesn't hide them, so the code
// that hides the page has to.
template <class Kind>
static void FindUnhidden(std::string& faults) {
  for (const Ref<Kind>& component : Engine::World::Current().GetAll<Kind>()) {
    Ref<Engine::Canvas> hidden = component->IsEnabled() ? FindHiddenCanvas(*component->Owner()) : nullptr;
    if (!hidden) continue;
    faults += fmt::format("fault: {} is visible although {} is hidden\n", component->Owner()->Path(),
                          hidden->Owner()->Path());
    return;  // One part of a body is enough.
  }
}

std::string FindMisplaced(const std::vector<std::string>&) {
  std::string faults;
  FindUnhidden<Engine::SpriteRenderer>(faults);
  FindUnhidden<Engine::ParticleSystem>(faults);

  Ref<UiManager> ui = UiManager::Current();
  // The list of leagues fills the screen.
  Ref<Ui::LeagueList> leagues = Engine::World::Current().Get<Ui::LeagueList>();
  if (!ui || !ui->PopupQueue.IsPlayerFree() || leagues) return faults;
  auto expect = [&](bool isSo, std::string_view what) {
    if (!isSo) faults += fmt::format("fault: {}\n", what);
  };
  Ref<Lib::Ui::MainFrameController> frame = ui->GetController<Lib::Ui::MainFrameController>();
  std::string page = frame->GetMiddleContent()->Name();
  Ref<Ui::MainHudController> hud = frame->Hud->Get<Ui::MainHudController>();
  // Exists once a window has lifted the HUD for the first time.
  Ref<Engine::Canvas> hudCanvas = hud->Get<Engine::Canvas>();
  bool isAbovePage =
      !hudCanvas || (hudCanvas->IsEnabled() && hudCanvas->Order > Lib::Ui::Comp::SceneCanvas::MIDDLE_ORDER);
  expect(hud->Owner()->IsActive() && isAbovePage && hud->Owner()->Parent() == frame->Owner(),
         fmt::format("the HUD isn't visible on the page {}, its order is {}", page, hud->GetSortingOrder()));
  bool hasBar = page != "QxArenaContent" || !Player().HasFeature(Experimentation::LandingScreen);
  expect(frame->View->ButtonsContainer->IsActive() == hasBar,
         fmt::format("the page {} {}", page, hasBar ? "has lost its bar" : "has a bar"));
  if (hud->IsCounting()) return faults;  // The numbers are still changing.
  auto expectNumber = [&](const char* what, const Engine::Label& label, int owned) {
    std::string expected = Ui::TextUtils::GetNumberWithSpacing(owned);
    expect(label.Text() == expected,
           fmt::format("the HUD shows {} {}, but the player has {}", label.Text(), what, expected));
  };
  expectNumber("coins", *hud->LblSoftCurrency, Player().Profile.SoftCurrency);
  expectNumber("gems", *hud->LblHardCurrency, Player().Profile.HardCurrency);
  return faults.empty() ? "all in place on the page " + page + "\n" : faults;
}

std::string FollowLink(const std::vector<std::string>& arguments) {
  if (!Game().DeepLinker->LinkTo(arguments.at(0))) throw Error("there is no link " + arguments[0]);
  return "";
}
