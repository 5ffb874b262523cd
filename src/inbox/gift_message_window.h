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

// On the artwork of an offer, a template of Prefabs/Events: what of it the offer itself tells.
class GiftMessageData final : public Engine::Component {
public:
  Ref<Banner> ImgBanner;
  Ref<Engine::Label> LblTitle;
  Ref<Engine::Label> LblSubTitle;
  FIELDS(ImgBanner, LblTitle, LblSubTitle)

  void Show(const Usr::Data::ShopOfferMessage& offer, std::function<void()> loaded, std::function<void()> failed);
};

class GiftMessageView final : public Lib::Ui::Window {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim;
  RequiredRef<Engine::Object> PnlContent;
  RequiredRef<Engine::Object> NetLoading;  // Until the artwork is there.
  FIELDS_WITH_BASE(Window, BtnClaim, PnlContent, NetLoading)

  void AddEvent(Engine::Object& artwork);
};

// An offer that costs nothing: "GiftMessageWindow".
class GiftMessageController final : public Lib::Ui::WindowController {
public:
  // Shows what an offer gave. The shop puts it in; without it the lobby's counters tell.
  static inline std::function<void(const Usr::Data::ShopOfferMessage& offer, const Db::Reward& reward,
                                   const Data::UserStatusData& before)>
      ShowReward;

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void LoadArtwork(Lib::Ui::Window&);
  void OnArtwork(const Ref<Engine::Object>& artwork);
  void OnClaimClick();
  void Close();

  GiftMessageView& GiftView() { return static_cast<GiftMessageView&>(*View); }

  GiftData giftData;
};

}  // namespace App::Ui
