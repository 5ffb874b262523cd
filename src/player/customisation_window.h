#pragma once

#include <any>
#include <string>
#include <vector>

#include "data/data.h"
#include "data/globals.h"
#include "figure/customisation.h"
#include "player/summoner_custom_item.h"
#include "player/summoner_stage.h"
#include "ui/window.h"

namespace App::Ui {

// The wardrobe, where the player can try on items, buy new ones and save the look. Init receives the window that opened
// the wardrobe. That window is hidden while the wardrobe is open.
class CustomisationController final : public Lib::Ui::WindowController {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;

  // A tab with the items of one category.
  struct Tab {
    Button TabButton;
    std::string Category;
    std::string ExtraCategory;  // A second type of gear in this tab.
    std::string BodyId;         // The body that can wear the items. Empty means all.
    FIELDS(TabButton, Category, ExtraCategory, BodyId)
  };

  RequiredRef<SummonerStage> Summoner;
  std::vector<Tab> Tabs;
  RequiredRef<Engine::Object> PnlCustomItems;
  Ref<Engine::Object> CategoryLoading;
  RequiredRef<Engine::Object> CustomItemRes;
  RequiredRef<Engine::Object> SkinColorBtnRes;
  RequiredRef<Engine::Object> PnlSkinButtons;
  RequiredRef<Engine::Object> SkinColorSelected;  // Marks the selected colour.
  Button BtnBuyAllCustoms, BtnBuyCoins, BtnBuyGems, BtnClose;
  Ref<Engine::Label> LblBuySaveTitle, LblCoinPrice, LblGemPrice, LblUserCoins, LblUserGems;
  Ref<Engine::Object> PnlCoinPrice, PnlGemPrice;
  FIELDS_WITH_BASE(WindowController, Summoner, Tabs, PnlCustomItems, CategoryLoading, CustomItemRes, SkinColorBtnRes,
                   PnlSkinButtons, SkinColorSelected, BtnBuyAllCustoms, BtnBuyCoins, BtnBuyGems, BtnClose,
                   LblBuySaveTitle, LblCoinPrice, LblGemPrice, LblUserCoins, LblUserGems, PnlCoinPrice, PnlGemPrice)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  using Item = SummonerCustomItemCntr;
  using Look = Vis::CustomOptions;

  // Return null if the summoner's look can't be changed, or if the summoner hasn't loaded yet.
  Ref<Vis::CustomVisualDataContainer> GetClothes() const;
  Ref<Vis::SkinColor> GetSkin() const;
  bool IsOwned(std::string_view gearId) const;
  bool CanCustomise() const;

  void OnSummonerLoaded();
  void ShowTabs();
  void OpenTab(const Tab& tab);
  void ShowGear(const Tab& tab, const Ref<Engine::Object>& newGroup);
  void ShowBodies();
  Item& AddItem();

  void OnCustomItemClick(Item& item);
  // Returns the summoner's default item for the open tab, or null if there isn't one, as with hats.
  Ref<Item> FindDefaultItem() const;
  void OnSummonerItemClick(Item& item);
  void SelectItem(Item* item);
  void ApplyOption(const Vis::SummonerCustomGroup::SummonerCustoms& option, bool isOn);

  void CreateSkinColorButtons();
  void OnSkinColorClick(const std::string& name);
  void MarkSkinColor();

  Look GetLook() const;  // Empty if the summoner's look can't be changed.
  void CalculateCustomsPrice();
  void ShowPrice();
  void RefreshUserCurrency();
  void OnBuyAllClick();
  void Save();
  void Close();

  Ref<Engine::Object> profileWindow;
  std::string tabsBodyId = std::string(Db::Globals::SummonerMale);  // The body whose clothes are shown in the tabs.
  std::string category;                                             // The category of the open tab.
  int lastRequest = 0;        // Identifies the last request. Results of older requests are ignored.
  Ref<Engine::Object> group;  // The items of the open tab.
  Ref<Item> selectedItem;
  Look loadedLook;  // What the summoner wore before the player tried anything on.
  Db::Cost customsCost;
  std::vector<std::string> customsToBuy;
};

}  // namespace App::Ui
