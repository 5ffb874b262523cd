#include "player/customisation_window.h"

#include <algorithm>
#include <array>

#include "data/user.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "figure/paths.h"
#include "net/account_actions.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "res/async_resource_factory.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/shop_flow.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Engine::Object;
using Lib::Ui::Translate;
using Vis::SummonerCustomGroup;

static constexpr auto Bodies = "bodyId";

static const SummonerCustomGroup::SummonerCustoms* FindOption(const Ref<Object>& group, std::string_view name) {
  Ref<SummonerCustomGroup> options = group ? group->Get<SummonerCustomGroup>() : nullptr;
  return options ? options->Find(name) : nullptr;
}

void CustomisationController::Created() {
  WindowController::Created();
  for (const Tab& tab : Tabs) tab.TabButton->Clicked.Add(this, [this, &tab] { OpenTab(tab); });
  Summoner->Arrived.Add<&CustomisationController::OnSummonerLoaded>(this);
  BtnBuyAllCustoms->Clicked.Add<&CustomisationController::OnBuyAllClick>(this);
  BtnBuyCoins->Clicked.Add(this, [] { HudHelper::OpenShop("CoinsShopCategory"); });
  BtnBuyGems->Clicked.Add(this, [] { HudHelper::OpenShop("GemsShopCategory"); });
  View->OpenFinished.Add(this, [this](Lib::Ui::Window&) {
    if (profileWindow) profileWindow->SetActive(false);
  });
  View->CloseStart.Add(this, [this](Lib::Ui::Window&) {
    if (profileWindow) profileWindow->SetActive(true);
  });
}

void CustomisationController::Init(const std::any& param) {
  const auto* opener = std::any_cast<Ref<Object>>(&param);
  profileWindow = opener ? *opener : nullptr;
  Usr::User& player = Player();
  player.Events.OnCurrencyChanged.Remove<&CustomisationController::RefreshUserCurrency>(this);
  player.Events.OnCurrencyChanged.Add<&CustomisationController::RefreshUserCurrency>(this);
  RefreshUserCurrency();
  CalculateCustomsPrice();
  Summoner->Show(player.Profile.Customization.BodyId, 0.5f);
  ShowTabs();
  for (const Tab& tab : Tabs) {
    if (tab.Category == Bodies) OpenTab(tab);
  }
}

// ---------- The summoner

Ref<Vis::CustomVisualDataContainer> CustomisationController::Clothes() const {
  return Summoner->Figure() && CanCustomise() ? Summoner->Figure()->Get<Vis::CustomVisualDataContainer>() : nullptr;
}
Ref<Vis::SkinColor> CustomisationController::Skin() const {
  return Clothes() ? Summoner->Figure()->Get<Vis::SkinColor>() : nullptr;
}

bool CustomisationController::CanCustomise() const {
  return Summoner->BodyId() == Db::Globals::SummonerMale || Summoner->BodyId() == Db::Globals::SummonerFemale;
}

void CustomisationController::OnSummonerLoaded() {
  CreateSkinColorButtons();
  ShowTabs();
  CalculateCustomsPrice();
}

void CustomisationController::ShowTabs() {
  if (CanCustomise()) tabsBodyId = Summoner->BodyId();
  for (const Tab& tab : Tabs) {
    if (tab.BodyId.empty()) continue;
    tab.TabButton->Owner()->SetActive(tab.BodyId == tabsBodyId);
    tab.TabButton->GreyUnless(CanCustomise());
  }
  PnlSkinButtons->SetActive(CanCustomise());
}

// ---------- The tabs

bool CustomisationController::IsOwned(std::string_view gearId) const {
  const std::vector<std::string>& owned = Player().Profile.UnlockedSummonerGear;
  return std::ranges::find(owned, gearId) != owned.end();
}

void CustomisationController::OpenTab(const Tab& tab) {
  if (category == tab.Category) return;
  if (tab.Category != Bodies && !CanCustomise())
    return UiMessageBox::OpenMessage("", Translate("STR_CANNOT_CUSTOMISE"));
  category = tab.Category;
  for (const Tab& one : Tabs)
    one.TabButton->Get<Engine::Image>()->SetStyle(&one == &tab ? "small_button blue" : "small_button sand");
  for (const Ref<Object>& item : PnlCustomItems->Children()) item->Destroy();
  selected = nullptr;
  group = nullptr;
  int request = ++lastRequest;
  if (category == Bodies) return FillWithBodies();

  if (CategoryLoading) CategoryLoading->SetActive(true);
  auto arrived = IfAlive(this, [this, &tab, request](Ref<Object> options) {
    if (request != lastRequest) return;
    if (CategoryLoading) CategoryLoading->SetActive(false);
    if (options) FillWithGear(tab, options);
  });
  Engine::Run(Context->UiManager, Context->AsyncFactory->LoadSummonerCustoms(category, arrived));
}

CustomisationController::Item& CustomisationController::AddItem() {
  return *Engine::Instantiate(CustomItemRes, PnlCustomItems)->Get<SummonerCustomItemCntr>();
}

static std::vector<const Db::SummonerGearDefinition*> SortByOrder(std::vector<const Db::SummonerGearDefinition*> gear) {
  std::ranges::stable_sort(gear, {}, &Db::SummonerGearDefinition::Order);
  return gear;
}

void CustomisationController::FillWithGear(const Tab& tab, const Ref<Object>& options) {
  group = options;
  std::vector<const Db::SummonerGearDefinition*> gear;
  for (const Db::SummonerGearDefinition& one : Player().Data.SummonerGear) {
    bool fits = one.Type == tab.Category || (!tab.ExtraCategory.empty() && one.Type == tab.ExtraCategory);
    if (fits && (one.InShop || IsOwned(one.ID)) && FindOption(group, one.ID)) gear.push_back(&one);
  }
  Ref<Vis::CustomVisualData> layer = Clothes() ? Clothes()->GetCustomVisualData(category) : nullptr;
  for (const Db::SummonerGearDefinition* one : SortByOrder(std::move(gear))) {
    const SummonerCustomGroup::SummonerCustoms& option = *FindOption(group, one->ID);
    Item& item = AddItem();
    item.Init(*one, option.Sprites.empty() ? nullptr : option.Sprites.front(), option.Color, IsOwned(one->ID),
              [this](Item& clicked) { OnCustomItemClick(clicked); });
    if (layer && layer->VisualId == one->ID) Select(&item);
  }
}

void CustomisationController::FillWithBodies() {
  const Usr::User& player = Player();
  static const std::array<Db::SummonerGearDefinition, 2> base = {
      {{.ID = std::string(Db::Globals::SummonerMale), .Type = Bodies, .Order = 0},
       {.ID = std::string(Db::Globals::SummonerFemale), .Type = Bodies, .Order = 1}}};
  std::vector<const Db::SummonerGearDefinition*> bodies = {&base[0], &base[1]};
  if (player.Data.Utils.FulFillRequirements(player.Data.Globals.SummonerSkinsLockedLevelOrMission, player)) {
    for (const Db::SummonerGearDefinition& one : player.Data.SummonerGear) {
      bool isBase = std::ranges::find(base, one.ID, &Db::SummonerGearDefinition::ID) != base.end();
      // The server may offer bodies that this version of the game doesn't contain.
      bool isHere = Engine::World::Current().Assets.Has(Paths::CharacterPrototypeDir + one.ID, ".json");
      if (one.Type == Bodies && !isBase && isHere && (one.InShop || IsOwned(one.ID))) bodies.push_back(&one);
    }
  }
  for (const Db::SummonerGearDefinition* one : SortByOrder(std::move(bodies))) {
    Item& item = AddItem();
    item.Init(*one, IsOwned(one->ID), [this](Item& clicked) { OnSummonerItemClick(clicked); });
    if (one->ID == Summoner->BodyId()) Select(&item);
  }
}

void CustomisationController::Select(Item* item) {
  if (selected) selected->Select(false);
  selected = item;
  if (selected) selected->Select(true);
}

// Tapping a selected item takes it off again. The second tap of a double tap is ignored.
void CustomisationController::OnCustomItemClick(Item& item) {
  Ref<Item> chosen = selected != &item ? &item : FindDefaultItem();
  const SummonerCustomGroup::SummonerCustoms* option = FindOption(group, (chosen ? *chosen : item).GearDef().ID);
  if (!option) return;
  Select(chosen.Get());
  ApplyOption(*option, bool(chosen));
  Engine::Input.DebounceTaps(0.3f);
}

Ref<CustomisationController::Item> CustomisationController::FindDefaultItem() const {
  const std::string* usual = Clothes() ? Clothes()->DefaultOptions.Find(category) : nullptr;
  for (const Ref<Item>& item : PnlCustomItems->FindAllInChildren<Item>()) {
    if (usual && item->GearDef().ID == *usual) return item;
  }
  return nullptr;
}

void CustomisationController::ApplyOption(const SummonerCustomGroup::SummonerCustoms& option, bool isOn) {
  Ref<Vis::CustomVisualDataContainer> clothes = Clothes();
  if (!clothes) return;
  auto show = [&](const std::string& slot, const SummonerCustomGroup::SummonerCustoms* part) {
    Ref<Vis::CustomVisualData> layer = clothes->GetCustomVisualData(slot);
    if (!layer || !part) return;
    if (isOn)
      layer->SetVisual(part->Sprites, option.Name == "naked" && Skin() ? Skin()->CurrentColor.Color : part->Color,
                       option.Name);
    else layer->SetVisual({}, {1, 1, 1, 1}, "");
  };
  show(category, &option);
  for (const std::string& slot : option.ConnectedGroupIds) show(slot, FindOption(group->Find(slot), option.Name));
  clothes->ResolveVisuals();
  CalculateCustomsPrice();
}

void CustomisationController::OnSummonerItemClick(Item& item) {
  if (selected == &item) return;
  Select(&item);
  Summoner->Show(item.GearDef().ID, 0.2f);
  CalculateCustomsPrice();  // Disables the buy button until the new summoner has loaded.
}

// ---------- The skin colour

void CustomisationController::CreateSkinColorButtons() {
  Ref<Vis::SkinColor> skin = Skin();
  if (!skin) return;
  if (PnlSkinButtons->ChildCount() == 0) {
    for (const auto& color : skin->Colors->Colors) {
      Ref<Object> button = Engine::Instantiate(SkinColorBtnRes, PnlSkinButtons);
      button->Get<Lib::Ui::Comp::CButton>()->SetName(color.Name);
      // The panel is inactive if the summoner has no skin colours.
      button->FindInChildren<Engine::Image>(Engine::Include::Inactive)->Color = color.Color;
      button->Get<Engine::Button>()->Clicked.Add(this, [this, name = color.Name] { OnSkinColorClick(name); });
    }
  }
  MarkSkinColor();
}

void CustomisationController::OnSkinColorClick(const std::string& name) {
  if (!Skin()) return;
  Skin()->SetSkinColor(name);
  MarkSkinColor();
  Clothes()->ResolveVisuals();
}

void CustomisationController::MarkSkinColor() {
  Ref<Object> button = PnlSkinButtons->Find(Skin()->CurrentColor.Name);
  if (!button) return;
  SkinColorSelected->SetActive(true);
  SkinColorSelected->SetParent(button, Engine::KeepTransform::Local);
  SkinColorSelected->SetLocalPosition({});
}

// ---------- Buying and saving

void CustomisationController::CalculateCustomsPrice() {
  customsToBuy.clear();
  customsCost = {};
  Look look = Clothes() ? Clothes()->GetCustomVisualSet() : Look();
  look.Set(Bodies, Summoner->BodyId());
  for (const auto& [kind, id] : look) {
    if (IsOwned(id)) continue;
    const auto& gear = Player().Data.SummonerGear;
    auto found = std::ranges::find(gear, id, &Db::SummonerGearDefinition::ID);
    if (found == gear.end() || (found->SC == 0 && found->HC == 0)) continue;
    customsCost.Soft += found->SC;
    customsCost.Hard += found->HC;
    customsToBuy.push_back(id);
  }
  ShowPrice();
}

void CustomisationController::ShowPrice() {
  PnlCoinPrice->SetActive(customsCost.Soft > 0);
  PnlGemPrice->SetActive(customsCost.Hard > 0);
  LblCoinPrice->SetText(TextUtils::GetNumberWithSpacing(customsCost.Soft));
  LblGemPrice->SetText(TextUtils::GetNumberWithSpacing(customsCost.Hard));
  LblBuySaveTitle->SetText(customsToBuy.empty() ? Translate("STR_SAVE_CHANGES")
                           : customsToBuy.size() == 1
                               ? Translate("STR_BUY_CUSTOM_ITEM")
                               : Translate("STR_BUY_CUSTOM_ITEMS", {{"count", std::to_string(customsToBuy.size())}}));
  BtnBuyAllCustoms->Get<Engine::Image>()->SetStyle(customsToBuy.empty() ? "button go" : "button gold");
  BtnBuyAllCustoms->SetInteractable(bool(Summoner->Figure()));
}

void CustomisationController::RefreshUserCurrency() {
  LblUserCoins->SetText(TextUtils::GetNumberWithSpacing(Player().Profile.SoftCurrency));
  LblUserGems->SetText(TextUtils::GetNumberWithSpacing(Player().Profile.HardCurrency));
}

void CustomisationController::OnBuyAllClick() {
  if (customsToBuy.empty()) return Save(true);
  Usr::User& player = Player();
  if (!player.CanPay(customsCost)) {
    bool needsCoins = player.CanPay({.Hard = customsCost.Hard});
    auto flow = NotEnoughResFlow::BackTo(Name());
    flow->OnSuccess = [comeBack = flow->OnSuccess] {
      comeBack();
      // The wardrobe shows coins and gems itself, at the position of the HUD.
      UiUtils::ReleaseHud(true);
    };
    return UiMessageBox::OpenNotEnoughResources(
        needsCoins ? Db::Cost{.Soft = customsCost.Soft} : Db::Cost{.Hard = customsCost.Hard}, {}, {}, flow);
  }
  auto bought = [left = std::make_shared<size_t>(customsToBuy.size())] {
    if (--*left == 0) Game().SoundManager->PlaySfx("Purchased");
  };
  player.Actions->DelayActions();  // Sends all purchases in one batch.
  for (const std::string& id : customsToBuy) {
    for (const Ref<Item>& item : PnlCustomItems->FindAllInChildren<Item>()) {
      if (item->GearDef().ID == id) item->Refresh(true);
    }
    player.Actions->Shop->BuySummonerGear(id, WithQuietInputLock(this, bought));
  }
  // Save the look now, so that the player wears the new clothes however they leave the window.
  Save(false);
  customsToBuy.clear();
  customsCost = {};
  ShowPrice();
  player.Actions->FlushActions();
}

void CustomisationController::Save(bool closes) {
  const Usr::Data::UserProfile& player = Player().Profile;
  const std::string& body = Summoner->BodyId();
  Look look = Clothes() ? Clothes()->GetCustomVisualSet() : Look();
  if (Skin()) look.Set(body == Db::Globals::SummonerMale ? "skin_color" : "f_skin_color", Skin()->CurrentColor.Name);
  bool isNew = std::ranges::any_of(look, [&](const auto& worn) {
    const std::string* before = player.Customization.SpriteOptions.Find(worn.first);
    return !before || *before != worn.second;
  });
  auto saved = [this, closes] {
    if (closes) Close();
  };
  if (!isNew && body == player.Customization.BodyId) return saved();
  Player().Actions->Accounts->UpdateUserAvatar(player.Name, isNew ? look : player.Customization.SpriteOptions, body,
                                               closes ? WithInputLock(this, saved) : WithQuietInputLock(this, saved));
}

void CustomisationController::Close() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
