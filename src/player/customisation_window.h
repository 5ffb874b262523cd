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

// The wardrobe: the player tries on whatever there is, buys what they don't own yet, and keeps the look. Its parameter
// is the window from which it was opened: that one hides meanwhile.
class CustomisationController final : public Lib::Ui::WindowController {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;

  // One drawer of the wardrobe.
  struct Tab {
    Button TabButton;
    std::string Category;
    std::string ExtraCategory;  // A second kind of gear that fits there, too.
    std::string BodyId;         // Who can wear it; empty is everybody.
    FIELDS(TabButton, Category, ExtraCategory, BodyId)
  };

  RequiredRef<SummonerStage> Summoner;
  std::vector<Tab> Tabs;
  RequiredRef<Engine::Object> PnlCustomItems;
  Ref<Engine::Object> CategoryLoading;
  RequiredRef<Engine::Object> CustomItemRes;
  RequiredRef<Engine::Object> SkinColorBtnRes;
  RequiredRef<Engine::Object> PnlSkinButtons;
  RequiredRef<Engine::Object> SkinColorSelected;  // Marks the present colour.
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

  // None while a summoner is on the stage whose clothes are sewn on.
  Ref<Vis::CustomVisualDataContainer> Clothes() const;
  Ref<Vis::SkinColor> Skin() const;
  bool IsOwned(std::string_view gearId) const;
  bool CanCustomise() const;

  void OnSummonerLoaded();
  void ShowTabs();
  void OpenTab(const Tab& tab);
  void FillWithGear(const Tab& tab, const Ref<Engine::Object>& group);
  void FillWithBodies();
  Item& AddItem();

  void OnCustomItemClick(Item& item);
  Ref<Item> FindDefaultItem()
      const;  // What others see on a body that wears nothing else there. None for hats and beards.
  void OnSummonerItemClick(Item& item);
  void Select(Item* item);
  void ApplyOption(const Vis::SummonerCustomGroup::SummonerCustoms& option, bool isOn);

  void CreateSkinColorButtons();
  void OnSkinColorClick(const std::string& name);
  void MarkSkinColor();

  void CalculateCustomsPrice();
  void ShowPrice();
  void RefreshUserCurrency();
  void OnBuyAllClick();
  void Save(bool closes);
  void Close();

  Ref<Engine::Object> profileWindow;
  std::string tabsBodyId = std::string(Db::Globals::SummonerMale);  // Whose clothes the drawers hold.
  std::string category;                                             // Of the open tab.
  int lastRequest = 0;                                              // Only the tab that was opened last is filled.
  Ref<Engine::Object> group;                                        // Its options.
  Ref<Item> selected;
  Db::Cost customsCost;
  std::vector<std::string> customsToBuy;
};

}  // namespace App::Ui
