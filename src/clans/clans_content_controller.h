#pragma once

#include "clans/clans_handler.h"
#include "engine/canvas/label.h"
#include "ui/main_frame.h"

namespace App::Ui {

// One clan in a list.
class ClanDetail final : public Lib::Ui::Component {
public:
  using Label = Ref<Engine::Label>;
  using Button = Ref<Lib::Ui::Comp::CButton>;

  RequiredRef<Engine::Label> PositionTxt, Name, MemberCount, Trophies;
  Label CountryTxt;                  // Maybe none...
  Ref<Engine::Image> PasswordImage;  // ... like this lock...
  RequiredRef<Engine::Image> Icon;
  Button JoinBtn;  // ... and these.
  Button InfoBtn;
  RequiredRef<Engine::Image> ImgBG;
  FIELDS(PositionTxt, Name, MemberCount, Trophies, CountryTxt, PasswordImage, Icon, JoinBtn, InfoBtn, ImgBG)

  std::string Key;  // The clan's.

  void SetParent(Ref<Engine::Object> parent) override;  // In its middle.
};

// What the section of clans shows: the player's clan, or the way into one.
class ClanContentBase : public Engine::Component {
public:
  virtual void Close() = 0;  // The section is left. What shows the content again goes on where it was.
};

// The lobby's section of clans.
class ClansContentController final : public Lib::Ui::MainFrameMiddleController {
public:
  RequiredRef<Engine::Object> PnlClanContent;
  RequiredRef<Engine::Object> PnlClanWindows;  // For windows that belong to this section alone.
  RequiredRef<Engine::Object> JoinClanPrefab, ActiveClanPrefab;
  RequiredRef<Engine::Object> ClanItemPrefab;  // A ClanDetail.
  FIELDS(PnlClanContent, PnlClanWindows, JoinClanPrefab, ActiveClanPrefab, ClanItemPrefab)

  ClansHandler Handler{*this};
  Ref<ClanContentBase> CurrentContent;

  Ref<ClanDetail> CreateClanDetail();
  void FillClanDetail(int position, const Net::Api::ClanOverview& clan, ClanDetail& row);
  void FillClanDetail(int position, const Net::Api::GetClansLeaderboardResponse::Record& clan, ClanDetail& row);

  void OpenChatPage();  // Who has just joined stands in the chat, where somebody says hello.

  void Load() override;
  void Refresh() override;
  void Close() override;
  bool CanBeInterrupted() const override;
  void LanguageChanged(const std::string& locale) override;

private:
  void ShowContent();
  template <class Content>
  void Show(const Ref<Engine::Object>& prefab, const char* name);

  std::string shownClanKey;  // Its key; empty for the way into one.
};

}  // namespace App::Ui
