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
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

using namespace App;
using Lib::Ui::UiManager;

// Returns the innermost hidden canvas that contains the object, or null.
static Ref<Engine::Canvas> FindHiddenCanvas(const Engine::Object& object) {
  Ref<Engine::Canvas> canvas = object.FindInParents<Engine::Canvas>();
  while (canvas && canvas->IsEnabled()) canvas = canvas->Owner()->FindInParents<Engine::Canvas>(Engine::From::Parent);
  return canvas;
}

// Finds sprites or particles that are visible although their page is hidden. Disabling the page's canvas doesn't hide
// them, so the code that hides the page has to do it.
template <class Kind>
static void FindVisibleOnHiddenPage(std::string& faults) {
  for (const Ref<Kind>& visual : Engine::World::Current().GetAll<Kind>()) {
    Ref<Engine::Canvas> hiddenCanvas = visual->IsEnabled() ? FindHiddenCanvas(*visual->Owner()) : nullptr;
    if (!hiddenCanvas) continue;
    faults += fmt::format("fault: {} is visible, although {} is hidden\n", visual->Owner()->Path(),
                          hiddenCanvas->Owner()->Path());
    return;  // The other parts of the same body would only repeat the fault.
  }
}

std::string CheckLobby(const std::vector<std::string>&) {
  std::string faults;
  FindVisibleOnHiddenPage<Engine::SpriteRenderer>(faults);
  FindVisibleOnHiddenPage<Engine::ParticleSystem>(faults);

  Ref<UiManager> ui = UiManager::Current();
  // The list of leagues fills the screen. While it is open, the HUD and the button bar aren't expected to be visible.
  Ref<Ui::LeagueList> leagueList = Engine::World::Current().Get<Ui::LeagueList>();
  if (!ui || !ui->PopupQueue.CanInterruptPlayer() || leagueList) return faults;
  auto check = [&](bool isCorrect, std::string_view fault) {
    if (!isCorrect) faults += fmt::format("fault: {}\n", fault);
  };
  Ref<Lib::Ui::MainFrameController> frame = ui->GetController<Lib::Ui::MainFrameController>();
  std::string page = frame->GetMiddleContent()->Name();
  Ref<Ui::MainHudController> hud = frame->Hud->Get<Ui::MainHudController>();
  // The HUD gets its own canvas when a window raises it above the page for the first time.
  Ref<Engine::Canvas> ownCanvas = hud->Get<Engine::Canvas>();
  bool isAbovePage =
      !ownCanvas || (ownCanvas->IsEnabled() && ownCanvas->Order > Lib::Ui::Comp::SceneCanvas::MIDDLE_ORDER);
  check(hud->Owner()->IsActive() && isAbovePage && hud->Owner()->Parent() == frame->Owner(),
        fmt::format("the HUD isn't visible on the page {}: its sorting order is {}", page, hud->GetSortingOrder()));
  // If the lobby has a home page, the arena has a back button instead of the button bar.
  bool hasBar = page != "QxArenaContent" || !Player().HasFeature(Experimentation::LandingScreen);
  check(frame->View->ButtonsContainer->IsActive() == hasBar,
        fmt::format("the page {} {}", page, hasBar ? "has no button bar" : "shouldn't have a button bar"));
  if (hud->IsCounting()) return faults;  // The numbers are still changing.
  auto checkCounter = [&](const char* currency, const Engine::Label& label, int owned) {
    std::string expected = Ui::TextUtils::GetNumberWithSpacing(owned);
    check(label.Text() == expected,
          fmt::format("the HUD shows {} {}, but the player has {}", label.Text(), currency, expected));
  };
  checkCounter("coins", *hud->LblSoftCurrency, Player().Profile.SoftCurrency);
  checkCounter("gems", *hud->LblHardCurrency, Player().Profile.HardCurrency);
  return faults.empty() ? "all in place on the page " + page + "\n" : faults;
}

std::vector<std::string> FindVisibleTextKeys() {
  std::vector<std::string> found;
  for (const Lib::Ui::TextExt* text : Lib::Ui::TextExt::All()) {
    std::string key = text->DisplayedText();
    if (!key.starts_with("STR_")) continue;
    const auto& label = dynamic_cast<const Engine::Component&>(*text);
    if (label.IsEnabled() && label.Owner()->IsActive() && !FindHiddenCanvas(*label.Owner()))
      found.push_back(fmt::format("{} in {}", key, label.Owner()->Path()));
  }
  return found;
}

std::string FollowLink(const std::vector<std::string>& arguments) {
  if (!Game().DeepLinker->LinkTo(arguments.at(0))) throw Error("unknown link \"" + arguments[0] + "\"");
  return "";
}
