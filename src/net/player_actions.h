/*
 * Pairs each request with the action name it is sent under and the response type that its answer
 * is read into. FIELDS lists the members that take part in the JSON, and members outside it are
 * filled in by code: AfterRead derives them from the answer, and Repeat copies them from the
 * request. Requests whose answer needs no members of its own use EmptyResponse. The PlayerActions
 * list at the end names every request declared here, so a new request belongs there too.
 */
#pragma once

#include "base/version.h"
#include "data/reward.h"
#include "data/user_info.h"
#include "net/action.h"

// What players do with their cards, chests, quests and mail, and how the game signs in.
namespace App::Net::Api {

// The first words of the game to its server: who it is. The profile comes back beside the answers.
struct UserInfoRequest : Action<"user_info", EmptyResponse, ForNow> {
  // The defaults are evaluated whenever a request is created, so a caller only has to fill in
  // DeviceModel.
  std::string ClientVersion = Version_Platform::Version();
  // Sent as text although the code is a number.
  std::string ClientBundleCode = std::to_string(Version_Platform::BundleCode());
  std::string Platform = std::string(Version_Platform::Platform());
  std::string DeviceModel;
  bool Test = Version_Platform::Test();
  FIELDS(ClientVersion, ClientBundleCode, Platform, DeviceModel, Test)
};

struct GetExperimentsResponse : ActionResponse {
  Lib::DbDictionary<std::string, bool> experiments;
  FIELDS(Required(experiments))
};
struct GetExperimentsRequest : Action<"get_experiments", GetExperimentsResponse, ForNow> {
  std::vector<std::string> Experiments;
  FIELDS(Experiments)
};

struct RefreshRequest : Action<"refresh", EmptyResponse, ForNow> {
  FIELDS()
};

struct UpdateTeamRequest : Action<"update_team", EmptyResponse> {
  // Each card states its slot, so empty slots can be left out of the list without moving the other
  // cards.
  struct UnitSlot {
    std::string Id;
    int Slot = 0;
    FIELDS(Id, Slot)
  };
  std::optional<std::vector<std::vector<UnitSlot>>> Teams;  // None leaves them as they are.
  // The index of a team within Teams. It is sent even if Teams is unset.
  int TeamIndex = 0;
  FIELDS(Teams, TeamIndex)
};

struct LevelUpUnitResponse : ActionResponse {
  int XpGained = 0;
  FIELDS(Named("xpGained", XpGained))
};
struct LevelUpUnitRequest : Action<"level_up_unit", LevelUpUnitResponse> {
  std::string UnitId;
  FIELDS(UnitId)
};

struct UpdateUserAvatarResponse : ActionResponse {
  // The server answers either "OK" or another text. With "OK" or without this member, NickRejected
  // is false, and any other text makes it true.
  std::string UserNick;  // "OK" when the new name was taken.
  // Not in FIELDS, because the answer has no such member. AfterRead sets it.
  bool NickRejected = false;
  FIELDS(Named("userNick", UserNick))
  void AfterRead(JsonView from) { NickRejected = !from["userNick"].IsAbsent() && UserNick != "OK"; }
};
struct UpdateUserAvatarRequest : Action<"update_profile", UpdateUserAvatarResponse> {
  std::string UserNick;
  MaybeText UserId;
  std::string BodyId;
  // Maps option names to the chosen values, both as text.
  Lib::DbDictionary<std::string, std::string> SpriteOptions;
  FIELDS(UserNick, UserId, BodyId, SpriteOptions)
};

struct UpdateTutorialRequest : Action<"update_tutorial", EmptyResponse> {
  Lib::DbDictionary<std::string, bool> Tutorial;  // Which parts are done.
  FIELDS(Tutorial)
};

struct UpdatePrivacyPolicyRequest : Action<"privacy_policy_update", EmptyResponse> {
  // Maps the name of a service to the player's answer, so a refusal can be sent explicitly as
  // false.
  Lib::DbDictionary<std::string, bool> Services;  // What the player consents to.
  FIELDS(Services)
};
struct CheckAgreementResponse : ActionResponse {
  int64_t AgreementTimeStamp = 0;
  FIELDS(Required("timestamp", AgreementTimeStamp))
};
struct CheckAgreementRequest : Action<"check_agreement", CheckAgreementResponse, ForNow> {
  FIELDS()
};

struct GetUserDetailsResponse : ActionResponse {
  // Stays unset if the answer contains no details, so check it before use.
  std::optional<Usr::Data::UserInfo> Info;
  FIELDS(Named("info", Info))
};
struct GetUserDetailsRequest : Action<"get_user_details", GetUserDetailsResponse, ForNow> {
  std::string Key;
  FIELDS(Key)
};

struct AbandonProfileRequest : Action<"abandon_profile", EmptyResponse> {
  FIELDS()
};
struct ApplyCheatRequest : Action<"apply_cheat", EmptyResponse> {
  bool UnlockContent = false;
  // Unset and empty are different values here, as they are for TestMissionId.
  MaybeText TestMissionParty;
  MaybeText TestMissionId;
  int TestUnitStars = 0;
  FIELDS(UnlockContent, TestMissionParty, TestMissionId, TestUnitStars)
};

// Chests.
struct OpenChestResponse : ActionResponse {
  Db::Reward Reward;
  // Not in FIELDS, because the server doesn't send it. The request's Repeat copies its own slot
  // here, so a handler knows which chest was opened: a request for slot 2 gives a response with
  // SlotId 2.
  int SlotId = 0;
  FIELDS(Named("content", Reward))
};
struct OpenChestRequest : Action<"open_chest", OpenChestResponse, DelaysWorldChange> {
  // Also the source of the response's SlotId, through Repeat.
  int SlotId = 0;
  bool Pay = false;
  FIELDS(SlotId, Pay)
  void Repeat(Response& response) const { response.SlotId = SlotId; }
};

struct StartUnlockingChestResponse : ActionResponse {
  // Filled by Repeat, as in OpenChestResponse. The empty FIELDS means that this struct itself
  // reads nothing from the answer.
  int SlotId = 0;
  FIELDS()
};
struct StartUnlockingChestRequest : Action<"start_unlocking_chest", StartUnlockingChestResponse> {
  int SlotId = 0;
  FIELDS(SlotId)
  void Repeat(Response& response) const { response.SlotId = SlotId; }
};

// Unlike the two requests above, this one has no Repeat: EmptyResponse has no slot to fill in, so
// a handler has to remember it.
struct SpeedUpUnlockingChestRequest : Action<"speedup_unlocking_chest", EmptyResponse> {
  int SlotId = 0;
  FIELDS(SlotId)
};

struct DoubleRewardResponse : ActionResponse {
  // Optional, unlike the reward of a chest, so that an answer without a reward can be told apart
  // from an empty reward.
  std::optional<Db::Reward> Reward;
  FIELDS(Named("reward", Reward))
};
struct DoubleRewardRequest : Action<"double_reward", DoubleRewardResponse, DelaysWorldChange> {
  // Names what is being doubled as free text, so a misspelled value isn't caught when compiling.
  std::string DoublingType;
  FIELDS(DoublingType)
};

// Quests and mail.
struct ClaimQuestRewardResponse : ActionResponse {
  Db::Reward Reward;
  FIELDS(Named("content", Reward))
};
struct ClaimQuestRewardRequest : Action<"claim_quest_reward", ClaimQuestRewardResponse> {
  std::string QuestId;
  FIELDS(QuestId)
};
struct SkipQuestTaskRequest : Action<"skip_quest_task", EmptyResponse> {
  // A task is identified by its quest and its index within that quest, so both are needed.
  std::string QuestId;
  int TaskIndex = 0;
  FIELDS(QuestId, TaskIndex)
};

struct DeleteInboxMessagesResponse : ActionResponse {
  Db::Reward Reward;  // Of the gifts among them.
  FIELDS(Named("reward", Reward))
};
struct DeleteInboxMessagesRequest : Action<"inbox", DeleteInboxMessagesResponse> {
  // One request can delete several messages. The response then holds a single reward and not one
  // per message.
  std::vector<int> deleteIds;
  FIELDS(deleteIds)
};

using PlayerActions =
    ActionList<UserInfoRequest, GetExperimentsRequest, RefreshRequest, UpdateTeamRequest, LevelUpUnitRequest,
               UpdateUserAvatarRequest, UpdateTutorialRequest, UpdatePrivacyPolicyRequest, CheckAgreementRequest,
               GetUserDetailsRequest, AbandonProfileRequest, ApplyCheatRequest, OpenChestRequest,
               StartUnlockingChestRequest, SpeedUpUnlockingChestRequest, DoubleRewardRequest, ClaimQuestRewardRequest,
               SkipQuestTaskRequest, DeleteInboxMessagesRequest>;

}  // namespace App::Net::Api
