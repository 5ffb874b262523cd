/*
 * Collects the game's asset paths in one place, as relative paths with forward slashes, and
 * declares the functions that list and load templates. The folder constants are also the starting
 * points of the listing functions, whose results can go straight into LoadPrefabList. Template
 * constants carry no extension, while LoadPrefabList removes one if it finds it, so both forms
 * lead to the same template. Moving a folder therefore changes what the listings find as well as
 * what single lookups load.
 */
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/object.h"

// Paths to template files, images and sounds. If a constant ends in "/", append the name: Paths::UnitPrototypeDir + id.
namespace App::Paths {

// With auto, these constants are const char*, not std::string. Adding a std::string to one works,
// but adding a literal or a second constant doesn't compile. Wrap the first part then:
// std::string(UnitPrototypeDir) + "Placeholder".
inline constexpr auto ShopContentPrefab = "Prefabs/Ui/Components/Menu/MainFrame/ShopContent";
inline constexpr auto CardInfoWindowPrefab = "Prefabs/Ui/Windows/CardInfoWindow";
inline constexpr auto SummonerPortrait = "Prefabs/Ui/Components/Menu/SummonerPortrait";
inline constexpr auto SummonerFemalePortrait = "Prefabs/Ui/Components/Menu/SummonerFemalePortrait";
inline constexpr auto SummonerIcon = "Prefabs/Ui/Components/Menu/SummonerIcon";
inline constexpr auto CardPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/Card";
inline constexpr auto ScalableCardPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/CardScalable";
inline constexpr auto ArenaCardPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/ArenaCard";
inline constexpr auto ArenaContentPrefab = "Prefabs/Ui/Components/Menu/MainFrame/QxArenaContent";
inline constexpr auto ClansContentPrefab = "Prefabs/Ui/Components/Menu/MainFrame/ClansContent";
inline constexpr auto CardDetailPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/CardDetail";
inline constexpr auto CardCountPanelPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/CardCountPanel";
inline constexpr auto CardInventorySlotPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/CardInventorySlot";
inline constexpr auto ShopCardPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/Shop/ShopCardItem";
inline constexpr auto ShopHeroOfferCardPrefab = "Prefabs/Ui/Components/Menu/MainFrame/Components/Shop/ShopCardOffer";
inline constexpr auto ChestRewardInfoPrefab = "Prefabs/Ui/Components/Menu/ChestRewardInfo";
// This template lies in MainFrameContentsDir, but its path is written out in full, as in the other
// constants with that folder. If the folder moves, change each of them.
inline constexpr auto MainFramePrefab = "Prefabs/Ui/Components/Menu/MainFrame/MainFrame";
inline constexpr auto ScenesCanvas = "Prefabs/Lib/Ui/Components/SceneCanvas";
inline constexpr auto CardPoolForTutorialPrefab = "Prefabs/Battle/BattlePoolTutorial";
inline constexpr auto CardPoolMainPrefab = "Prefabs/Battle/BattlePool";
inline constexpr auto CardPortraitSpriteDir = "Sprites/CardPortraits/";
inline constexpr auto UnitSkillsSpriteDir = "Sprites/UnitSkills/";
inline constexpr auto ProfileSpriteDir = "Sprites/Profiles/";
inline constexpr auto ItemSpriteDir = "Sprites/Items/";
inline constexpr auto IconSpriteDir = "Sprites/Icons/";
inline constexpr auto CustomisationIconSpriteDir = "Sprites/CustomisationIcons/";
inline constexpr auto FactionBgSpriteDir = "Sprites/FactionBg/";
inline constexpr auto EpisodeIntroDir = "Sprites/EpisodeIntro/";
// CardsContentPrefab appends the template name to this folder, so the trailing slash is required.
inline constexpr auto MainFrameContentsDir = "Prefabs/Ui/Components/Menu/MainFrame/";
inline constexpr auto UiSceneDir = "Prefabs/Ui/UiScene/";
inline constexpr auto MapLeaguesDir = "Prefabs/Map/Leagues/";
inline constexpr auto UnitVisualDir = "Prefabs/Battle/Units/Visuals/";
inline constexpr auto CharacterVisualDir = "Prefabs/Battle/Characters/Visuals/";
inline constexpr auto EnvVisualDir = "Sprites/Battle/Bg/";
inline constexpr auto UnitPrototypeDir = "Prefabs/Battle/Units/Prototypes/";
inline constexpr auto CharacterPrototypeDir = "Prefabs/Battle/Characters/Prototypes/";
inline constexpr auto WindowDir = "Prefabs/Ui/Windows/";
// EnvLibraryDir is a sibling of this folder, not a part of it, so EnvPaths doesn't return library
// templates even with AllDirectories.
inline constexpr auto EnvDir = "Prefabs/Battle/Env/Env_prefabs/";
inline constexpr auto EffectDir = "Prefabs/Battle/Effects/";
inline constexpr auto SfxEffectListPath = "Prefabs/Battle/Effects/SfxVisualList";
inline constexpr auto ArenaImageDir = "Prefabs/Ui/Leagues/";
inline constexpr auto UnitSpriteDir = "Sprites/Battle/Units/";
inline constexpr auto UnitUiSpriteDir = "Assets/Sprites/Units/";
inline constexpr auto TextsDir = "Texts/";
inline constexpr auto EnvLibraryDir = "Prefabs/Battle/Env/EnvLibrary/";
// This is a complete template path. The constants below whose names end in Path are folders and
// need a name appended.
inline constexpr auto DropItemPath = "Prefabs/Battle/DropItem";
// The same folder as ItemSpriteDir. Keep the two equal if the sprites move.
inline constexpr auto DropItemIconsPath = "Sprites/Items/";
inline constexpr auto PerkIconsPath = "Sprites/Perks/";
inline constexpr auto SkillIconsPath = "Sprites/Skills/";
inline constexpr auto ClanFlagsPath = "Sprites/ClanFlags/";
inline constexpr auto LanguageFlagsPath = "Sprites/LangFlags/";
inline constexpr auto SndDir = "Prefabs/Snd/";
inline constexpr auto SfxBattleDir = "Audio/Sfx/Battle/";
inline constexpr auto ShopOffers = "Prefabs/ShopOffers/";
inline constexpr auto EventInfo = "Prefabs/Events/";

// These templates have a second version with room for more cards, which is used if random decks are enabled.
std::string CardsContentPrefab();
// Asks the UI configuration for the window's name on each call, so a stored result doesn't follow
// later changes.
std::string VersusWindowPrefab();

// For tools: list the template files in a folder.
enum class SearchOption { TopDirectoryOnly, AllDirectories };
// With TopDirectoryOnly, files in subfolders are left out. The returned paths begin with the
// listed folder, so they need no prefix before loading.
std::vector<std::string> UnitVisualPaths(SearchOption option);
std::vector<std::string> CharacterVisualPaths(SearchOption option);
std::vector<std::string> UnitPrototypesPaths(SearchOption option);
// Lists MapLeaguesDir, despite the different name.
std::vector<std::string> MapRegionsPaths(SearchOption option);
std::vector<std::string> CharacterPrototypePaths(SearchOption option);
// Unlike the other lists, this one is also filtered by name: only files that begin with "Env"
// remain, whichever subfolder they are in.
std::vector<std::string> EnvPaths(SearchOption option);
// Starts at "Prefabs/", which contains the folders of all the other lists. With AllDirectories,
// this is the broadest and probably longest list, so prefer a narrower function where one fits.
std::vector<std::string> PrefabPaths(SearchOption option);
std::vector<std::string> EnvLibraryPaths(SearchOption option);
std::vector<std::string> EffectsPaths(SearchOption option);
std::vector<std::string> WindowPaths(SearchOption option);
// TopDirectoryOnly gives the contents themselves, such as ShopContent. AllDirectories adds the
// parts in "Components/", such as Card and Shop/ShopCardItem.
std::vector<std::string> MainFrameContentsPaths(SearchOption option);
std::vector<std::string> UiScenePaths(SearchOption option);

// Loads template files by their paths. Also accepts absolute file paths such as "C:\Game\Prefabs\Ui\Card.json". The
// result contains null for each missing file.
std::vector<Ref<Engine::Object>> LoadPrefabList(const std::vector<std::string>& files,
                                                const std::function<void(Ref<Engine::Object>)>& onPrefabLoaded = {});

}  // namespace App::Paths
