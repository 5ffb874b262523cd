// A leaderboard with a thousand players, cards that can be dragged into a team, and a body from a battle on a panel.
#include <fmt/format.h>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/tween.h"
#include "gallery.h"
#include "ui/drag.h"
#include "ui/panel_item.h"
#include "ui/scroll_lists.h"
#include "ui/ui_manager.h"
#include "ui/ui_sprite.h"
#include "ui/vertical_scroll_area.h"
#include "ui_common/text_utils.h"

using namespace Lib::Ui;

namespace {

// Fills a row of the leaderboard with sample data.
void FillRow(Engine::Object& row, int index) {
  // Also runs as the list's refresh handler on rows that showed another player before, so
  // everything that depends on the index must be set here each time.
  static constexpr const char* names[] = {"Ann", "Bo",   "Cleo", "Dara", "Eli", "Finn",
                                          "Gus", "Hana", "Iva",  "Jo",   "Kim"};
  static constexpr const char* clans[] = {"Night Owls", "Dragon Friends", "The Turnips", ""};
  static constexpr const char* portraits[] = {"mage", "ninja", "princess", "farmer",
                                              "elf",  "genie", "vampire",  "old_man"};
  static constexpr const char* medals[] = {"round gold", "round grey", "round legendary"};
  auto setText = [&](const char* name, const std::string& text) {
    row.FindPath(name)->Get<Engine::Label>()->SetText(text);
  };
  // The factors below mix the samples, so that neighbouring rows differ.
  setText("Rank/Text", fmt::format("{}", index + 1));
  // 7 and 11 have no common factor, so all 11 names appear before one repeats. Index 1 gives
  // names[7] and 37, thus "Hana 37".
  setText("Name", fmt::format("{} {}", names[index * 7 % 11], index * 37 % 100));
  setText("Line", clans[index * 5 % 4]);
  // Falls by 5 per rank, from 5 200 down to 205 for the last of 1 000 players.
  setText("Trophies/Text", App::Ui::TextUtils::GetNumberWithSpacing(5200 - index * 5));
  row.FindPath("Portrait/Image")
      ->Get<Engine::Image>()
      ->SetSprite(Engine::World::Current().Assets.Load<Engine::Sprite>(portraits[index * 3 % 8]));
  // Only the first three ranks have a medal, and the condition also keeps the index within the
  // array.
  row.Find("Rank")->Get<Engine::Image>()->SetStyle(index < 3 ? medals[index] : "round night");
  row.Get<Engine::Image>()->SetStyle(index == 3 ? "row gold" : "row sand");  // The player's own row is gold.
}

class GalleryLadder final : public Engine::Component {
public:
  int Players = 1000;
  Ref<Engine::Object> Row;
  FIELDS(Players, Row)

  void Started() override {
    Ref<VerticalScrollArea> list = Get<VerticalScrollArea>();
    list->Init(Players);
    // From now on the list asks for new content whenever a row has to show another player.
    list->OnItemRefresh.Add(this, FillRow);
    // 16 row objects are enough for all players, because the list refills them instead of holding
    // a row for each player.
    for (int i = 0; i < 16; i++) {
      Ref<Engine::Object> row = Engine::Instantiate(Row);
      list->AddItem(*row);
      // The first content is filled in here, without waiting for a refresh.
      FillRow(*row, i);
    }
  }
};

// A friend's row, which only exists while it is visible.
class GalleryFriend final : public PanelDynamicContent {
  Engine::Coroutine LoadCoroutine(std::any) override {
    co_await Engine::NextFrame();  // Simulates the download of the friend's image.
    // The row takes its index from the position of its parent among the siblings, so no number has
    // to be stored with the friend.
    FillRow(*Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Gallery/LadderRow"), Owner()),
            Owner()->Parent()->SiblingIndex());
  }
};

class GalleryFriends final : public Engine::Component {
public:
  Ref<Engine::Object> Item;
  FIELDS(Item)
  void Started() override {
    Ref<App::Ui::UiScrollView> list = Get<App::Ui::UiScrollView>();
    // All 50 items are added before Init, so the list knows its full content when it is set up.
    for (int i = 0; i < 50; i++) list->AddItem(*Engine::Instantiate(Item));
    list->Init();
  }
};

class GallerySlot final : public Engine::Component {
public:
  void Created() override { Get<DropComponent>()->CustomDropAction.Add<&GallerySlot::OnCardDropped>(this); }

private:
  void OnCardDropped(DropComponent&, Ref<Engine::Object> card, DragComponent&) {
    // A slot holds one card. The old one must go before the new card becomes a child, or the loop
    // would destroy the new card as well.
    for (const Ref<Engine::Object>& oldCard : Owner()->Children()) oldCard->Destroy();
    card->SetParent(Owner());
    // Starts after the change of parent, so the target {} is the origin of this slot. The card
    // glides there in 0.2 seconds and slightly overshoots.
    Engine::MoveTo(card, {}, 0.2f)->With(Engine::Ease::OutBack);
  }
};

class GalleryFigure final : public Engine::Component {
public:
  // The prefab of the body; Started makes a copy of it and hands that to the UiSprite on the same
  // object.
  Ref<Engine::Object> Figure;
  FIELDS(Figure)
  void Started() override { Get<UiSprite>()->InsertSprite(Engine::Instantiate(Figure), true, 60); }
};

}  // namespace

void RegisterGalleryLists(Engine::ComponentRegistry& classes) {
  classes.Add<GalleryLadder, GallerySlot, GalleryFriend, GalleryFriends, GalleryFigure>();
}
