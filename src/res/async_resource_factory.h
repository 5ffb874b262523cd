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

// Implemented by unit and summoner templates (figure/prototype.h).
class FigurePrototype {
public:
  virtual ~FigurePrototype() = default;
  virtual Ref<Engine::Object> GetBattleVisual(int stars) const = 0;  // Returns the template of the visible figure.
  virtual void PrepareFigure(Engine::Object& figure) const = 0;      // Prepares a copy of that template for display.
};

// Implemented by avatars that show a summoner's face in several layers.
class SummonerIcon {
public:
  virtual ~SummonerIcon() = default;
  virtual void Init(const std::string& bodyId, bool isPlayer) = 0;
};

// Loads figures, portraits, icons and panels for screens, spread over several frames if necessary. If a screen is
// closed in the meantime, its coroutines are cancelled, but functions that return void still call their callbacks,
// unless the image or parent that was passed to them has been destroyed.
class AsyncResourceFactory final : public Core::BehaviourGod {
public:
  using ObjectCallback = std::function<void(Ref<Engine::Object>)>;  // Receives null if the object can't be created.
  using SpriteCallback = std::function<void(Ref<const Engine::Sprite>)>;
  using Image = Ref<Engine::Image>;

  const App::Experimentation* Experimentation = nullptr;

  // These two functions create a figure that looks the same as it does in battle.
  Engine::Coroutine CreateUnit(std::string prototypeId, int stars, ObjectCallback onFinished);
  Engine::Coroutine CreateCharacter(std::string definitionId, ObjectCallback onFinished);
  // Passes `onFinished` the object that lists all clothes in a category. Creates it if it isn't in the scene yet.
  Engine::Coroutine LoadSummonerCustoms(std::string category, ObjectCallback onFinished);

  // These functions load a sprite for an image, which stays hidden until the sprite has been loaded. `onFinished` is
  // only called for the latest request for each image, and not if the image has been destroyed.
  void GetItemIcon(std::string_view itemId, SpriteCallback onFinished, Image img,
                   Ref<Engine::SpriteRenderer> renderer = nullptr);
  void GetProfileIcon(std::string_view unitId, SpriteCallback onFinished, Image img);
  void GetLandingPortalImage(std::string_view portalName, SpriteCallback onFinished, Image img);
  void GetShopItemIcon(std::string_view spritePath, SpriteCallback onFinished, Image img);
  void GetCustomisationIcon(std::string_view itemId, SpriteCallback onFinished, Image img);
  void GetUnitSkillIcon(std::string_view skillId, SpriteCallback onFinished, Image img);
  // Unlike the others, GetEpisodeIntro doesn't show the image again: `onFinished` has to do that.
  void GetEpisodeIntro(std::string_view episode, std::string_view imgName, SpriteCallback onFinished, Image img);
  Engine::Coroutine GetCardPortrait(std::string id, int stars, SpriteCallback onFinished, Image img,
                                    bool isSquare = false);
  Ref<const Engine::Sprite> GetPlaceholderIcon();
  // Loads a sprite for any other purpose. Sprites are queued and usually loaded one at a time.
  void LoadSprite(std::string path, SpriteCallback onFinished);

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
    SpriteCallback OnFinished;
    bool LoadInProgress = false;
    double TimeStamp = 0;
  };
  // The latest request for an image.
  struct ImageRequest {
    Image Target;
    int64_t Number;
  };

  void ProcessQueue();
  int64_t StartRequest(const Image& img);  // Hides the image. Returns the request's number, or 0 if `img` is null.
  bool IsLatestRequest(const Image& img, int64_t requestNumber) const;
  void ShowImage(const Image& img) const;
  void GetIcon(std::string path, SpriteCallback onFinished, Image img);
  void GetPanel(std::string path, ObjectCallback onFinished);
  Ref<Engine::Object> MakeFigure(const Ref<Engine::Object>& prototype, int stars, const std::string& name);

  std::deque<SpriteToLoad> spritesToLoad;
  std::vector<ImageRequest> imageRequests;
  int64_t lastRequestNumber = 0;
};

}  // namespace App
