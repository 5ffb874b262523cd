#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "common/experimentation.h"
#include "engine/canvas/image.h"
#include "engine/core/coroutine.h"
#include "engine/draw/sprite_renderer.h"
#include "framework/behaviour_god.h"

namespace App {

// What the template of a unit or summoner has to tell; the battle's pictures implement it.
class FigurePrototype {
public:
  virtual ~FigurePrototype() = default;
  virtual Ref<Engine::Object> GetBattleVisual(int stars) const = 0;  // The template of what is seen.
  virtual void PrepareFigure(Engine::Object& figure) const = 0;      // Makes a copy of that ready for a screen.
};

// The layers of a summoner's face, on the templates of avatars.
class SummonerIcon {
public:
  virtual ~SummonerIcon() = default;
  virtual void Init(const std::string& bodyId, bool isPlayer) = 0;
};

// Gets figures, portraits, icons and panels for screens without holding up a frame. What is asked for here still comes
// when the screen that asked has closed.
class AsyncResourceFactory final : public Core::BehaviourGod {
public:
  using ObjectCallback = std::function<void(Ref<Engine::Object>)>;  // None when there is no such thing.
  using Loaded = std::function<void(Ref<const Engine::Sprite>)>;
  using Image = Ref<Engine::Image>;

  const App::Experimentation* Experimentation = nullptr;

  // Figures as battles show them.
  Engine::Coroutine CreateUnit(std::string prototypeId, int stars, ObjectCallback onFinished);
  Engine::Coroutine CreateCharacter(std::string definitionId, ObjectCallback onFinished);
  Engine::Coroutine LoadSummonerCustoms(std::string category,
                                        ObjectCallback onFinished);  // Those in the scene, else new ones.

  // Pictures for an image. It is hidden until its picture comes, and shows the one that was asked for last: what comes
  // for an earlier wish is dropped, and what comes for an image that has gone.
  void GetItemIcon(std::string_view itemId, Loaded onFinished, Image img, Ref<Engine::SpriteRenderer> ren = nullptr);
  void GetProfileIcon(std::string_view unitId, Loaded onFinished, Image img);
  void GetLandingPortalImage(std::string_view portalName, Loaded onFinished, Image img);
  void GetShopItemIcon(std::string_view spritePath, Loaded onFinished, Image img);
  void GetCustomisationIcon(std::string_view itemId, Loaded onFinished, Image img);
  void GetUnitSkillIcon(std::string_view skillId, Loaded onFinished, Image img);
  // Only hands the picture over: the image is left as it is.
  void GetEpisodeIntro(std::string_view episode, std::string_view imgName, Loaded onFinished, Image img);
  Engine::Coroutine GetCardPortrait(std::string id, int stars, Loaded onFinished, Image img, bool squared = false);
  Ref<const Engine::Sprite> GetPlaceholderIcon();
  void LoadSprite(std::string path, Loaded onFinished);  // For no image. They all come one after the other.

  // Panels.
  void GetShopOffer(std::string_view offerId, ObjectCallback onFinished);
  void GetEventInfo(std::string_view eventId, ObjectCallback onFinished);
  void CreateSummonerPortrait(Ref<Engine::Object> parent, bool isPlayer, std::string bodyId,
                              ObjectCallback onFinished = {});

  void Frame() override;

private:
  struct SpriteToLoad {
    int64_t Number;
    std::string Path;
    Loaded OnFinished;
    bool LoadInProgress = false;
    double TimeStamp = 0;
  };
  // The newest wish for each image that waits.
  struct ImageRequest {
    Image Target;
    int64_t Number;
  };

  void ProcessQueue();
  int64_t StartRequest(const Image& img);
  bool IsNewest(const Image& img, int64_t wish) const;
  void Show(const Image& img) const;
  void GetIcon(std::string path, Loaded onFinished, Image img);
  void GetPanel(std::string path, ObjectCallback onFinished);
  Ref<Engine::Object> MakeFigure(const Ref<Engine::Object>& prototype, int stars, const std::string& name);

  std::deque<SpriteToLoad> spritesToLoad;
  std::vector<ImageRequest> imageRequests;
  int64_t lastNumber = 0;
};

}  // namespace App
