/*
 * Lets the player try bodies, gear and skin colours on a displayed figure, then buy or save the
 * result. The figure itself holds the current look: taps change it, GetLook reads it back,
 * CalculateCustomsPrice works out what still has to be bought, and ShowPrice sets up the button
 * accordingly. That one button buys while unowned priced items are worn and saves otherwise.
 * Figures and gear groups arrive asynchronously, so OnSummonerLoaded refreshes what depends on the
 * figure, and lastRequest filters out results for tabs that are no longer open.
 */
#include "player/customisation_window.h"

#include <algorithm>
#include <array>

#include "data/user.h"
#include "engine/core/animator.h"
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

// Used as a tab category, as a gear type and as the key under which the body joins the look when
// prices are added up.
static constexpr auto BodyCategory = "bodyId";

// Returns null for a missing group, a group without the component and an unknown name alike, so
// callers need just one check.
static const SummonerCustomGroup::SummonerCustoms* FindOption(const Ref<Object>& group, std::string_view name) {
  Ref<SummonerCustomGroup> options = group ? group->Get<SummonerCustomGroup>() : nullptr;
  return options ? options->Find(name) : nullptr;
}

void CustomisationController::Created() {
  WindowController::Created();
  // The handlers keep references to the elements of Tabs, so the vector must not be resized or
  // replaced after this.
  for (const Tab& tab : Tabs) tab.TabButton->Clicked.Add(this, [this, &tab] { OpenTab(tab); });
  Summoner->Arrived.Add<&CustomisationController::OnSummonerLoaded>(this);
  BtnBuyAllCustoms->Clicked.Add<&CustomisationController::OnBuyAllClick>(this);
  BtnBuyCoins->Clicked.Add(this, [] { HudHelper::OpenShop("CoinsShopCategory"); });
  BtnBuyGems->Clicked.Add(this, [] { HudHelper::OpenShop("GemsShopCategory"); });
  // The other window is hidden only after the opening animation and returns as soon as closing
  // starts, so it is there behind the wardrobe during both animations.
  View->OpenFinished.Add(this, [this](Lib::Ui::Window&) {
    if (profileWindow) profileWindow->SetActive(false);
  });
  View->CloseStart.Add(this, [this](Lib::Ui::Window&) {
    if (profileWindow) profileWindow->SetActive(true);
  });
}

void CustomisationController::Init(const std::any& param) {
  // A parameter of another type gives null. The wardrobe then works without hiding a window.
  const auto* newProfileWindow = std::any_cast<Ref<Object>>(&param);
  profileWindow = newProfileWindow ? *newProfileWindow : nullptr;
  Usr::User& player = Player();
  // Removing the handler first keeps a single subscription if Init runs again on the same
  // controller.
  player.Events.OnCurrencyChanged.Remove<&CustomisationController::RefreshUserCurrency>(this);
  player.Events.OnCurrencyChanged.Add<&CustomisationController::RefreshUserCurrency>(this);
  RefreshUserCurrency();
  CalculateCustomsPrice();
  constexpr float loadingDelay = 0.5f;  // In seconds. By then, the window's opening animation has ended.
  Summoner->Show(player.Profile.Customization.BodyId, loadingDelay);
  ShowTabs();
  for (const Tab& tab : Tabs) {
    if (tab.Category == BodyCategory) OpenTab(tab);
  }
}

// The summoner

Ref<Vis::CustomVisualDataContainer> CustomisationController::GetClothes() const {
  return Summoner->Figure() && CanCustomise() ? Summoner->Figure()->Get<Vis::CustomVisualDataContainer>() : nullptr;
}
Ref<Vis::SkinColor> CustomisationController::GetSkin() const {
  // GetClothes acts as the guard here: if it returns something, there is a loaded figure with a
  // customisable body.
  return GetClothes() ? Summoner->Figure()->Get<Vis::SkinColor>() : nullptr;
}

// Only the two base bodies can be dressed. Clothes, skin colours and gear tabs all depend on this
// check.
bool CustomisationController::CanCustomise() const {
  return Summoner->BodyId() == Db::Globals::SummonerMale || Summoner->BodyId() == Db::Globals::SummonerFemale;
}

void CustomisationController::OnSummonerLoaded() {
  CreateSkinColorButtons();
  ShowTabs();
  // Has to come before the price calculation, because ShowPrice compares the current look with
  // this snapshot. It is taken anew for each figure that arrives, so a change of body is not
  // detected here but by comparing body IDs.
  loadedLook = GetLook();
  CalculateCustomsPrice();
}

void CustomisationController::ShowTabs() {
  if (CanCustomise()) tabsBodyId = Summoner->BodyId();  // Otherwise keep the last tabs, greyed out.
  for (const Tab& tab : Tabs) {
    // Tabs that suit all bodies are neither hidden nor greyed out.
    if (tab.BodyId.empty()) continue;
    tab.TabButton->Owner()->SetActive(tab.BodyId == tabsBodyId);
    tab.TabButton->GreyUnless(CanCustomise());
  }
  PnlSkinButtons->SetActive(CanCustomise());
}

// The tabs

bool CustomisationController::IsOwned(std::string_view gearId) const {
  const std::vector<std::string>& ownedGear = Player().Profile.UnlockedSummonerGear;
  return std::ranges::find(ownedGear, gearId) != ownedGear.end();
}

void CustomisationController::OpenTab(const Tab& tab) {
  // Tapping the open tab again would otherwise rebuild the list and load the group a second time.
  if (category == tab.Category) return;
  // Checked before anything is changed, so that the current tab stays open and intact when the
  // message appears.
  if (tab.Category != BodyCategory && !CanCustomise())
    return UiMessageBox::OpenMessage("", Translate("STR_CANNOT_CUSTOMISE"));
  category = tab.Category;
  for (const Tab& otherTab : Tabs)
    otherTab.TabButton->Get<Engine::Image>()->SetStyle(&otherTab == &tab ? "small_button blue" : "small_button sand");
  for (const Ref<Object>& item : PnlCustomItems->Children()) item->Destroy();
  // The selection and the group belong to the previous tab, whose items have just been destroyed.
  selectedItem = nullptr;
  group = nullptr;
  // The body tab takes a number too, although it loads nothing. If a gear tab got 5 and the body
  // tab then gets 6, the late result for 5 is ignored instead of adding gear to the list of
  // bodies.
  int request = ++lastRequest;
  if (category == BodyCategory) return ShowBodies();

  if (CategoryLoading) CategoryLoading->SetActive(true);
  auto onLoaded = IfAlive(this, [this, &tab, request](Ref<Object> newGroup) {
    if (request != lastRequest) return;
    if (CategoryLoading) CategoryLoading->SetActive(false);
    if (newGroup) ShowGear(tab, newGroup);
  });
  // The coroutine runs on the UI manager rather than on this controller, hence the IfAlive wrapper
  // around the callback, which uses members.
  Engine::Run(Context->UiManager, Context->AsyncFactory->LoadSummonerCustoms(category, onLoaded));
}

CustomisationController::Item& CustomisationController::AddItem() {
  return *Engine::Instantiate(CustomItemRes, PnlCustomItems)->Get<SummonerCustomItemCntr>();
}

// The sort is stable, so definitions with the same Order keep the sequence in which they were
// collected.
static std::vector<const Db::SummonerGearDefinition*> SortByOrder(std::vector<const Db::SummonerGearDefinition*> gear) {
  std::ranges::stable_sort(gear, {}, &Db::SummonerGearDefinition::Order);
  return gear;
}

void CustomisationController::ShowGear(const Tab& tab, const Ref<Object>& newGroup) {
  group = newGroup;
  std::vector<const Db::SummonerGearDefinition*> shownGear;
  for (const Db::SummonerGearDefinition& definition : Player().Data.SummonerGear) {
    bool belongsToTab =
        definition.Type == tab.Category || (!tab.ExtraCategory.empty() && definition.Type == tab.ExtraCategory);
    // Gear that isn't sold is still listed for players who own it.
    bool isObtainable = definition.InShop || IsOwned(definition.ID);
    // FindOption is checked here so that the loop below can dereference its result without another
    // check.
    if (belongsToTab && isObtainable && FindOption(group, definition.ID)) shownGear.push_back(&definition);
  }
  // Read from the figure, not from the profile, so an item that is being tried on but hasn't been
  // bought is marked when the player returns to its tab. Null if the body can't be dressed, and
  // then nothing is marked.
  Ref<Vis::CustomVisualData> slot = GetClothes() ? GetClothes()->GetCustomVisualData(category) : nullptr;
  for (const Db::SummonerGearDefinition* definition : SortByOrder(std::move(shownGear))) {
    const SummonerCustomGroup::SummonerCustoms& option = *FindOption(group, definition->ID);
    Item& item = AddItem();
    item.Init(*definition, option.Sprites.empty() ? nullptr : option.Sprites.front(), option.Color,
              IsOwned(definition->ID), [this](Item& clicked) { OnCustomItemClick(clicked); });
    if (slot && slot->VisualId == definition->ID) SelectItem(&item);
  }
}

void CustomisationController::ShowBodies() {
  const Usr::User& player = Player();
  // Static, so that pointers to these two entries stay valid after the method returns. They are
  // listed without the checks that other bodies have to pass.
  static const std::array<Db::SummonerGearDefinition, 2> baseBodies = {
      {{.ID = std::string(Db::Globals::SummonerMale), .Type = BodyCategory, .Order = 0},
       {.ID = std::string(Db::Globals::SummonerFemale), .Type = BodyCategory, .Order = 1}}};
  std::vector<const Db::SummonerGearDefinition*> bodies = {&baseBodies[0], &baseBodies[1]};
  // Until this requirement is met, only the two base bodies are offered.
  if (player.Data.Utils.FulFillRequirements(player.Data.Globals.SummonerSkinsLockedLevelOrMission, player)) {
    for (const Db::SummonerGearDefinition& definition : player.Data.SummonerGear) {
      // The gear list may contain the base bodies as well. Skipping them there avoids duplicates.
      bool isBaseBody =
          std::ranges::find(baseBodies, definition.ID, &Db::SummonerGearDefinition::ID) != baseBodies.end();
      // The server may offer bodies that this version of the game doesn't contain.
      bool isAvailable = Engine::World::Current().Assets.Has(Paths::CharacterPrototypeDir + definition.ID, ".json");
      bool isObtainable = definition.InShop || IsOwned(definition.ID);
      if (definition.Type == BodyCategory && !isBaseBody && isAvailable && isObtainable) bodies.push_back(&definition);
    }
  }
  for (const Db::SummonerGearDefinition* definition : SortByOrder(std::move(bodies))) {
    Item& item = AddItem();
    item.Init(*definition, IsOwned(definition->ID), [this](Item& clicked) { OnSummonerItemClick(clicked); });
    if (definition->ID == Summoner->BodyId()) SelectItem(&item);
  }
}

// Null clears the selection. The old item is unmarked before the new one is marked, so passing the
// item that is already selected leaves it selected.
void CustomisationController::SelectItem(Item* item) {
  if (selectedItem) selectedItem->Select(false);
  selectedItem = item;
  if (selectedItem) selectedItem->Select(true);
}

// Tapping a selected item replaces it with the default item, or takes it off if there is none. The second tap of a
// double tap is ignored.
void CustomisationController::OnCustomItemClick(Item& item) {
  // Tapping a selected hat that has no default gives null here, so the hat is taken off. Tapping a
  // selected shirt gives the default shirt, which may be the tapped one itself, and that one then
  // stays on.
  Ref<Item> wornItem = selectedItem == &item ? FindDefaultItem() : &item;  // Null if nothing is worn afterwards.
  // When an item is taken off, its own option is still needed to find the connected slots that
  // have to be emptied.
  const Item& changedItem = wornItem ? *wornItem : item;
  const SummonerCustomGroup::SummonerCustoms* option = FindOption(group, changedItem.GearDef().ID);
  if (!option) return;
  SelectItem(wornItem.Get());
  ApplyOption(*option, bool(wornItem));
  Engine::Input.DebounceTaps(0.3f);
}

// Searches the items shown in the open tab, so a default that isn't listed there counts as no
// default.
Ref<CustomisationController::Item> CustomisationController::FindDefaultItem() const {
  const std::string* defaultId = GetClothes() ? GetClothes()->DefaultOptions.Find(category) : nullptr;
  for (const Ref<Item>& item : PnlCustomItems->FindAllInChildren<Item>()) {
    if (defaultId && item->GearDef().ID == *defaultId) return item;
  }
  return nullptr;
}

// Puts an option on the figure or takes it off, including its connected slots, for example the
// further parts of a hairstyle. Needs the group of the open tab to be loaded, because the
// connected parts are looked up in it.
void CustomisationController::ApplyOption(const SummonerCustomGroup::SummonerCustoms& option, bool isOn) {
  Ref<Vis::CustomVisualDataContainer> clothes = GetClothes();
  if (!clothes) return;
  auto updateSlot = [&](const std::string& slotName, const SummonerCustomGroup::SummonerCustoms* slotOption) {
    Ref<Vis::CustomVisualData> slot = clothes->GetCustomVisualData(slotName);
    if (!slot || !slotOption) return;
    // Empties the slot: no sprites, a neutral white tint and no ID.
    if (!isOn) return slot->SetVisual({}, {1, 1, 1, 1}, "");
    // Bare skin has to match the chosen skin colour, so the option's own colour is used only if
    // the figure has no skin component.
    bool hasSkinColor = option.Name == "naked" && GetSkin();  // "naked" means no shirt.
    ::Color color = hasSkinColor ? GetSkin()->CurrentColor.Color : slotOption->Color;
    slot->SetVisual(slotOption->Sprites, color, option.Name);
  };
  updateSlot(category, &option);
  // Each connected slot has a nested group of the same name, in which the matching part carries
  // the name of the main option.
  for (const std::string& slotName : option.ConnectedGroupIds)
    updateSlot(slotName, FindOption(group->Find(slotName), option.Name));
  // Done once, after all slots have been updated. The price comes last because it is derived from
  // what the figure now wears.
  clothes->ResolveVisuals();
  CalculateCustomsPrice();
}

void CustomisationController::OnSummonerItemClick(Item& item) {
  // Unlike gear, a body can't be taken off, so a tap on the selected one has no effect.
  if (selectedItem == &item) return;
  SelectItem(&item);
  // If the player taps several bodies quickly, only the last one is loaded.
  constexpr float loadingDelay = 0.2f;  // In seconds.
  Summoner->Show(item.GearDef().ID, loadingDelay);
  CalculateCustomsPrice();  // Disables the buy button until the new summoner has loaded.
}

// The skin colour

void CustomisationController::CreateSkinColorButtons() {
  Ref<Vis::SkinColor> skin = GetSkin();
  if (!skin) return;
  // The buttons are created for the first figure with skin colours and then reused. The marker is
  // still updated for each figure that arrives.
  if (PnlSkinButtons->ChildCount() == 0) {
    for (const auto& color : skin->Colors->Colors) {
      Ref<Object> button = Engine::Instantiate(SkinColorBtnRes, PnlSkinButtons);
      // MarkSkinColor finds the button by this name.
      button->Get<Lib::Ui::Comp::CButton>()->SetName(color.Name);
      // The panel may still be inactive, because the previous summoner had no skin colours.
      button->FindInChildren<Engine::Image>(Engine::Include::Inactive)->Color = color.Color;
      button->Get<Engine::Button>()->Clicked.Add(this, [this, name = color.Name] { OnSkinColorClick(name); });
    }
  }
  MarkSkinColor();
}

void CustomisationController::OnSkinColorClick(const std::string& name) {
  if (!GetSkin()) return;
  GetSkin()->SetSkinColor(name);
  MarkSkinColor();
  GetClothes()->ResolveVisuals();
  // The skin colour is part of the look, so the save state may have changed. The list of items to
  // buy is left as it is.
  ShowPrice();
}

// The caller must have made sure that GetSkin isn't null.
void CustomisationController::MarkSkinColor() {
  Ref<Object> button = PnlSkinButtons->Find(GetSkin()->CurrentColor.Name);
  if (!button) return;
  SkinColorSelected->SetActive(true);
  // There is a single marker, which moves from button to button. Its position is reset afterwards
  // so that it sits at the new button's origin.
  SkinColorSelected->SetParent(button, Engine::KeepTransform::Local);
  SkinColorSelected->SetLocalPosition({});
}

// Buying and saving

CustomisationController::Look CustomisationController::GetLook() const {
  Look look = GetClothes() ? GetClothes()->GetCustomVisualSet() : Look();
  // The colour is stored under a different key for each body, the same keys that the portrait
  // reads.
  if (GetSkin())
    look.Set(Summoner->BodyId() == Db::Globals::SummonerMale ? "skin_color" : "f_skin_color",
             GetSkin()->CurrentColor.Name);
  return look;
}

// Goes through the entries of the first look only. A category that is missing from the old look
// counts as changed, and an empty look never does. Save relies on this for bodies that can't be
// dressed.
static bool HasChanged(const Vis::CustomOptions& look, const Vis::CustomOptions& oldLook) {
  return std::ranges::any_of(look, [&](const auto& worn) {
    const std::string* oldItem = oldLook.Find(worn.first);
    return !oldItem || *oldItem != worn.second;
  });
}

void CustomisationController::CalculateCustomsPrice() {
  // Everything is recalculated from the figure, so trying on several items in a row can't add up
  // their prices.
  customsToBuy.clear();
  customsCost = {};
  Look look = GetLook();
  // GetLook covers only clothes and skin colour. Adding the body lets the same loop price it.
  look.Set(BodyCategory, Summoner->BodyId());
  for (const auto& [slotName, id] : look) {
    if (IsOwned(id)) continue;
    const auto& gear = Player().Data.SummonerGear;
    auto definition = std::ranges::find(gear, id, &Db::SummonerGearDefinition::ID);
    // Free items and IDs without a definition don't have to be bought. With an unowned shirt for
    // 100 coins, a hat for 5 gems and free hair, the cost is 100 coins and 5 gems for two items.
    if (definition == gear.end() || (definition->SC == 0 && definition->HC == 0)) continue;
    customsCost.Soft += definition->SC;
    customsCost.Hard += definition->HC;
    customsToBuy.push_back(id);
  }
  ShowPrice();
}

void CustomisationController::ShowPrice() {
  PnlCoinPrice->SetActive(customsCost.Soft > 0);
  PnlGemPrice->SetActive(customsCost.Hard > 0);
  LblCoinPrice->SetText(TextUtils::GetNumberWithSpacing(customsCost.Soft));
  LblGemPrice->SetText(TextUtils::GetNumberWithSpacing(customsCost.Hard));
  std::string title = Translate("STR_SAVE_CHANGES");
  if (customsToBuy.size() == 1) title = Translate("STR_BUY_CUSTOM_ITEM");
  else if (!customsToBuy.empty())
    title = Translate("STR_BUY_CUSTOM_ITEMS", {{"count", std::to_string(customsToBuy.size())}});
  LblBuySaveTitle->SetText(title);
  // A purchase doesn't save the new look. As a reminder, the button is animated until the player has saved it.
  bool canSave = customsToBuy.empty() &&
                 (HasChanged(GetLook(), loadedLook) || Summoner->BodyId() != Player().Profile.Customization.BodyId);
  BtnBuyAllCustoms->Get<Engine::ClipPlayer>()->SetEnabled(canSave);
  // The animation may be stopped halfway, so the button's normal size is restored.
  if (!canSave) BtnBuyAllCustoms->Owner()->SetLocalScale(1);
  const char* saveStyle = canSave ? "button go" : "button grey";
  BtnBuyAllCustoms->Get<Engine::Image>()->SetStyle(customsToBuy.empty() ? saveStyle : "button gold");
  // A grey button still reacts, because Save then simply closes the window. It is disabled only
  // while there is no figure to read the look from.
  BtnBuyAllCustoms->SetInteractable(bool(Summoner->Figure()));
}

void CustomisationController::RefreshUserCurrency() {
  LblUserCoins->SetText(TextUtils::GetNumberWithSpacing(Player().Profile.SoftCurrency));
  LblUserGems->SetText(TextUtils::GetNumberWithSpacing(Player().Profile.HardCurrency));
}

void CustomisationController::OnBuyAllClick() {
  if (customsToBuy.empty()) return Save();
  Usr::User& player = Player();
  if (!player.CanPay(customsCost)) {
    // Tests the gems alone. If they suffice although the whole cost doesn't, coins must be
    // missing. With a cost of 100 coins and 5 gems, a player with 20 coins and 2 gems is asked for
    // gems, and one with 20 coins and 9 gems for coins.
    bool needsCoins = player.CanPay({.Hard = customsCost.Hard});  // If gems are missing too, ask for them first.
    auto flow = NotEnoughResFlow::BackTo(Name());
    // Extends the callback that the flow already has. The capture copies the old callback before
    // it is replaced.
    flow->OnSuccess = [returnToWardrobe = flow->OnSuccess] {
      returnToWardrobe();
      // Otherwise, the HUD would cover the wardrobe's own display of coins and gems.
      UiUtils::ReleaseHud(/*toBaseLayer*/ true);
    };
    return UiMessageBox::OpenNotEnoughResources(
        needsCoins ? Db::Cost{.Soft = customsCost.Soft} : Db::Cost{.Hard = customsCost.Hard}, {}, {}, flow);
  }
  // Each purchase gets its own copy of this callback, so the counter has to be shared. With three
  // items it goes from 3 to 0, and the sound is played once, after the last one.
  auto onBought = [purchasesLeft = std::make_shared<size_t>(customsToBuy.size())] {
    if (--*purchasesLeft == 0) Game().SoundManager->PlaySfx("Purchased");
  };
  player.Actions->DelayActions();  // Sends all purchases in one batch.
  for (const std::string& id : customsToBuy) {
    // Shows the item as owned without waiting for the server. Only the open tab has items to
    // update, because other tabs check ownership when they are opened.
    for (const Ref<Item>& item : PnlCustomItems->FindAllInChildren<Item>()) {
      constexpr bool isOwned = true;
      if (item->GearDef().ID == id) item->Refresh(isOwned);
    }
    player.Actions->Shop->BuySummonerGear(id, WithQuietInputLock(this, onBought));
  }
  // Cleared only after the loop that reads it. With nothing left to buy, the button switches to
  // saving straight away.
  customsToBuy.clear();
  customsCost = {};
  ShowPrice();
  // Has to follow the last purchase, since the actions have been held back since DelayActions.
  player.Actions->FlushActions();
}

void CustomisationController::Save() {
  const Usr::Data::UserProfile& player = Player().Profile;
  const std::string& bodyId = Summoner->BodyId();
  const Look& savedLook = player.Customization.SpriteOptions;
  Look look = GetLook();
  bool hasLookChanged = HasChanged(look, savedLook);
  // Nothing differs from the profile, so no request is sent.
  if (!hasLookChanged && bodyId == player.Customization.BodyId) return Close();
  // For a body that can't be dressed, GetLook is empty and counts as unchanged. The saved look is
  // then sent again instead of the empty one, so the clothes are still there when the player goes
  // back to a base body. The window closes from the callback, not right after the request.
  Player().Actions->Accounts->UpdateUserAvatar(player.Name, hasLookChanged ? look : savedLook, bodyId,
                                               WithInputLock(this, [this] { Close(); }));
}

void CustomisationController::Close() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
