#pragma once

#include "clans/clans_handler.h"
#include "engine/canvas/label.h"
#include "ui/main_frame.h"

namespace App::Ui {

// A row in a list of clans.
class ClanDetail final : public Lib::Ui::Component {
public:
  using Label = Ref<Engine::Label>;
  using Button = Ref<Lib::Ui::Comp::CButton>;

  RequiredRef<Engine::Label> PositionTxt, Name, MemberCount, Trophies;
  Label CountryTxt;                  // Optional.
  Ref<Engine::Image> PasswordImage;  // Optional. A lock icon for password-protected clans in the list of clans to join.
  RequiredRef<Engine::Image> Icon;
  Button JoinBtn;  // Optional.
  Button InfoBtn;  // Optional.
  RequiredRef<Engine::Image> ImgBG;
  FIELDS(PositionTxt, Name, MemberCount, Trophies, CountryTxt, PasswordImage, Icon, JoinBtn, InfoBtn, ImgBG)

  std::string Key;

  void SetParent(Ref<Engine::Object> parent) override;  // Adds the row to `parent` and centres it there.
};

// The content of the lobby's clan section: either the player's clan or the list of clans to join.
class ClanContentBase : public Engine::Component {
public:
  // Called when the player leaves the clan section. The content usually stays loaded and is refreshed on the next
  // visit. Also called before the content is replaced.
  virtual void Close() = 0;
};

// The lobby's clan section.
class ClansContentController final : public Lib::Ui::MainFrameMiddleController {
public:
  RequiredRef<Engine::Object> PnlClanContent;
  RequiredRef<Engine::Object> PnlClanWindows;  // The parent of all ClanWindowController windows.
  RequiredRef<Engine::Object> JoinClanPrefab, ActiveClanPrefab;
  RequiredRef<Engine::Object> ClanItemPrefab;  // The JSON template for a ClanDetail.
  FIELDS(PnlClanContent, PnlClanWindows, JoinClanPrefab, ActiveClanPrefab, ClanItemPrefab)

  ClansHandler Handler{*this};
  Ref<ClanContentBase> CurrentContent;

  Ref<ClanDetail> CreateClanDetail();
  void FillClanDetail(int position, const Net::Api::ClanOverview& clan, ClanDetail& row);
  void FillClanDetail(int position, const Net::Api::GetClansLeaderboardResponse::Record& clan, ClanDetail& row);

  void Load() override;
  void Refresh() override;
  void Close() override;
  bool CanBeInterrupted() const override;
  void LanguageChanged(const std::string& locale) override;

private:
  void ShowContent();
  template <class Content>
  void RefreshOrCreate(const Ref<Engine::Object>& prefab, const char* name);

  std::string shownClanKey;  // The displayed clan's key, or empty if the list of clans to join is shown.
};

}  // namespace App::Ui
