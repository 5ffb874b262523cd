#pragma once

#include <functional>

#include "engine/canvas/label.h"
#include "engine/canvas/rectangle.h"
#include "inbox/banner.h"
#include "inbox/message_windows.h"
#include "ui/button.h"
#include "ui/window.h"
#include "ui_common/card_memory.h"

namespace App::Ui {

// Shows an offer's texts and image. Part of the offer's artwork, which is a template in Prefabs/Events.
class GiftMessageData final : public Engine::Component {
public:
  Ref<Banner> ImgBanner;
  Ref<Engine::Label> LblTitle;
  Ref<Engine::Label> LblSubTitle;
  FIELDS(ImgBanner, LblTitle, LblSubTitle)

  void Show(const Usr::Data::ShopOfferMessage& offer, std::function<void()> onLoaded, std::function<void()> onFailed);
};

class GiftMessageView final : public Lib::Ui::Window {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim;
  RequiredRef<Engine::Object> PnlContent;
  RequiredRef<Engine::Object> NetLoading;  // Visible until the artwork has loaded.
  FIELDS_WITH_BASE(Window, BtnClaim, PnlContent, NetLoading)

  void AddEvent(Engine::Object& artwork);
};

// The controller of "GiftMessageWindow", which shows a free offer.
class GiftMessageController final : public Lib::Ui::WindowController {
public:
  // Shows the reward that the player has received. Set by the shop. If unset, only the counters in the HUD change.
  static inline std::function<void(const Usr::Data::ShopOfferMessage& offer, const Db::Reward& reward,
                                   const Data::UserStatusData& before)>
      ShowReward;

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void LoadArtwork(Lib::Ui::Window&);
  void OnArtworkLoaded(const Ref<Engine::Object>& artwork);
  void OnClaimClick();
  void Close();

  GiftMessageView& GiftView() { return static_cast<GiftMessageView&>(*View); }

  GiftData giftData;
};

}  // namespace App::Ui
