/*
 * Loads figures, sprites and panels by path and hands the results to callbacks. Sprites passed to
 * LoadSprite wait in one queue: ProcessQueue starts the next one, each completed load calls it
 * again, and Frame stops waiting for a sprite that holds up the front. A request for an image also
 * takes a number from the counter that the queue uses. StartRequest records that number, and
 * IsLatestRequest compares it when the sprite arrives, so a slow early load can't overwrite a
 * later choice. Figures and panels bypass the queue: their prefab is loaded and instantiated, and
 * the callback gets the copy.
 */
#include "res/async_resource_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <optional>

#include "data/spell_kinds.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/frame_time.h"
#include "res/fader.h"
#include "res/resource_manager.h"

namespace App {

using Engine::Coroutine;
using Engine::Object;
using Engine::Sprite;
using Lib::Res::ResourceManager;

namespace {

constexpr double MaxQueueDelay = 0.2;  // In seconds. If a sprite takes longer, the next one no longer waits for it.
constexpr float FadeTime = 0.15f;
// The highest star count in a portrait's path, and so also the number of attempts before
// GetCardPortrait turns to the placeholder.
constexpr int MaxStars = 5;
// Serves both as a body id and as the file name of the prototype that CreateCharacter falls back
// to.
constexpr std::string_view SummonerMale = "SummonerMale";
constexpr std::string_view SummonerFemale = "SummonerFemale";

Ref<ResourceManager> Res() { return ResourceManager::Current(); }

// Returns a copy with this name, or null if there is no original.
Ref<Object> InstantiateAs(const Ref<Object>& original, const std::string& name) {
  if (!original) return nullptr;
  Ref<Object> object = Res()->Instantiate(original);
  object->Name = name;
  return object;
}

}  // namespace

// Figures.

Ref<Object> AsyncResourceFactory::MakeFigure(const Ref<Object>& prototype, int stars, const std::string& name) {
  // Null passes through all steps: without a prototype, a FigurePrototype on it or a battle
  // visual, the result is null and nothing is prepared.
  Ref<FigurePrototype> figure = prototype ? prototype->Get<FigurePrototype>() : nullptr;
  Ref<Object> object = figure ? InstantiateAs(figure->GetBattleVisual(stars), name) : nullptr;
  if (object) figure->PrepareFigure(*object);
  return object;
}

// Not a coroutine itself: it returns the one from LoadPrefab. The lambda therefore has to copy the
// parameters, which are gone by the time the prefab arrives.
Coroutine AsyncResourceFactory::CreateUnit(std::string prototypeId, int stars, ObjectCallback onFinished) {
  const std::string folder = "Prefabs/Battle/Units/Prototypes/";
  return Res()->LoadPrefab(folder + prototypeId, [=, this](Ref<Object> prototype) {
    // The figure keeps the requested id as its name even if it is made from the placeholder.
    if (!prototype) prototype = Res()->LoadPrefab(folder + "Placeholder");
    onFinished(MakeFigure(prototype, stars, prototypeId));
  });
}

Coroutine AsyncResourceFactory::CreateCharacter(std::string definitionId, ObjectCallback onFinished) {
  const std::string folder = "Prefabs/Battle/Characters/Prototypes/";
  return Res()->LoadPrefab(folder + definitionId, [=, this](Ref<Object> prototype) {
    // Unlike in CreateUnit, the fallback also changes the name, so the object is called
    // SummonerMale if that prototype was used.
    std::string name = prototype ? definitionId : std::string(SummonerMale);
    if (!prototype) prototype = Res()->LoadPrefab(folder + name);
    onFinished(MakeFigure(prototype, /*stars*/ 1, name));
  });
}

Coroutine AsyncResourceFactory::LoadSummonerCustoms(std::string category, ObjectCallback onFinished) {
  // The template's tag is the category name.
  if (Ref<Object> existingObject = Engine::World::Current().FindTagged(category)) {
    onFinished(existingObject);
    co_return;
  }
  ObjectCallback onLoaded = [=](const Ref<Object>& original) {
    // Another request may have created it in the meantime.
    Ref<Object> existingObject = Engine::World::Current().FindTagged(category);
    onFinished(existingObject ? existingObject : InstantiateAs(original, category));
  };
  co_await Res()->LoadPrefab("Prefabs/Battle/Characters/Customisations/" + category, onLoaded);
}

// The sprite queue.

void AsyncResourceFactory::LoadSprite(std::string path, SpriteCallback onFinished) {
  spritesToLoad.push_back({++lastRequestNumber, std::move(path), std::move(onFinished)});
  // A size of 1 means that the queue was empty, so nothing else would start this sprite.
  // Otherwise, a completed load or Frame gets to it later.
  if (spritesToLoad.size() == 1) ProcessQueue();
}

void AsyncResourceFactory::ProcessQueue() {
  // Entries stay in the queue while they load, so skip those that have already been started.
  auto nextSprite = std::ranges::find(spritesToLoad, false, &SpriteToLoad::LoadInProgress);
  if (nextSprite == spritesToLoad.end()) return;
  nextSprite->LoadInProgress = true;
  nextSprite->TimeStamp = Engine::Time.UnscaledNow;
  // Captures the number and a copy of the callback instead of the iterator, because the entry may
  // have moved or been removed by the time the sprite arrives.
  auto onLoaded = [this, number = nextSprite->Number, onFinished = nextSprite->OnFinished](Ref<const Sprite> sprite) {
    // Removes nothing if Frame has already dropped the entry. The callback is still called, and
    // the next sprite is started even if another is loading. For example, if A is dropped after
    // 0.2 seconds and B starts, the arrival of A starts C alongside B.
    std::erase_if(spritesToLoad, [&](const SpriteToLoad& entry) { return entry.Number == number; });
    // The entry is erased first, so the callback can safely add sprites to the queue. An exception
    // that escaped from it would skip ProcessQueue and leave the waiting sprites without a start.
    Engine::RunGuarded("the callback of a sprite", [&] { onFinished(sprite); });
    ProcessQueue();
  };
  Engine::Run(this, Res()->LoadAsync<const Sprite>(nextSprite->Path, onLoaded));
}

void AsyncResourceFactory::Frame() {
  // Only the front entry is timed, since it is the oldest one still in the queue.
  if (spritesToLoad.empty() || !spritesToLoad.front().LoadInProgress) return;
  if (Engine::Time.UnscaledNow - spritesToLoad.front().TimeStamp < MaxQueueDelay) return;
  spritesToLoad.pop_front();  // Loading continues, but the queue no longer waits for it.
  ProcessQueue();
}

// Sprites for images.

int64_t AsyncResourceFactory::StartRequest(const Image& img) {
  if (!img) return 0;
  img->SetEnabled(false);
  // Keeps at most one entry per image, which is what makes older requests outdated. Entries of
  // destroyed images are removed here too, so the list doesn't grow with every closed screen.
  std::erase_if(imageRequests, [&](const ImageRequest& request) { return !request.Target || request.Target == img; });
  // The counter is incremented before use, so numbers start at 1 and 0 remains free for requests
  // without an image.
  return imageRequests.emplace_back(img, ++lastRequestNumber).Number;
}

bool AsyncResourceFactory::IsLatestRequest(const Image& img, int64_t requestNumber) const {
  if (requestNumber == 0) return true;  // The request isn't for an image.
  return img && std::ranges::any_of(imageRequests, [&](const ImageRequest& latestRequest) {
           return latestRequest.Target == img && latestRequest.Number == requestNumber;
         });
}

void AsyncResourceFactory::ShowImage(const Image& img) const {
  // The image is checked again because the callback that ran just before may have destroyed it.
  if (!img) return;
  img->SetEnabled(true);
  if (Experimentation && Experimentation->Passes(Experimentation::SpritesFade)) Lib::Ui::Fader::FadeIn(img, FadeTime);
}

void AsyncResourceFactory::GetIcon(std::string path, SpriteCallback onFinished, Image img) {
  // StartRequest runs while the lambda is being created, before the sprite is queued, so the image
  // is already hidden and numbered even if the load finishes at once.
  LoadSprite(std::move(path), [=, this, requestNumber = StartRequest(img)](Ref<const Sprite> sprite) {
    if (!IsLatestRequest(img, requestNumber)) return;
    // The callback comes before ShowImage so that it can assign the new sprite while the image is
    // still hidden.
    onFinished(sprite);
    ShowImage(img);
  });
}

void AsyncResourceFactory::GetItemIcon(std::string_view itemId, SpriteCallback onFinished, Image img,
                                       Ref<Engine::SpriteRenderer> renderer) {
  if (renderer) renderer->SetEnabled(false);
  GetIcon(
      fmt::format("Sprites/Items/{}", itemId),
      [=](Ref<const Sprite> sprite) {
        onFinished(sprite);
        if (renderer) renderer->SetEnabled(true);
      },
      img);
}

void AsyncResourceFactory::GetProfileIcon(std::string_view unitId, SpriteCallback onFinished, Image img) {
  GetIcon(fmt::format("Sprites/Profiles/{}", unitId), std::move(onFinished), img);
}

void AsyncResourceFactory::GetLandingPortalImage(std::string_view portalName, SpriteCallback onFinished, Image img) {
  GetIcon(fmt::format("Sprites/Landing/ep_{}", portalName), std::move(onFinished), img);
}

void AsyncResourceFactory::GetShopItemIcon(std::string_view spritePath, SpriteCallback onFinished, Image img) {
  GetIcon(std::string(spritePath), std::move(onFinished), img);
}

void AsyncResourceFactory::GetCustomisationIcon(std::string_view itemId, SpriteCallback onFinished, Image img) {
  GetIcon(fmt::format("Sprites/CustomisationIcons/{}", itemId), std::move(onFinished), img);
}

void AsyncResourceFactory::GetUnitSkillIcon(std::string_view skillId, SpriteCallback onFinished, Image img) {
  GetIcon(fmt::format("Sprites/UnitSkills/img_{}", skillId), std::move(onFinished), img);
}

void AsyncResourceFactory::GetEpisodeIntro(std::string_view episode, std::string_view imgName,
                                           SpriteCallback onFinished, Image img) {
  // Uses LoadSprite directly because GetIcon would show the image after the callback.
  LoadSprite(fmt::format("Sprites/EpisodeIntro/{}Intro/{}", episode, imgName),
             [=, this, requestNumber = StartRequest(img)](Ref<const Sprite> sprite) {
               if (IsLatestRequest(img, requestNumber)) onFinished(sprite);
             });
}

Coroutine AsyncResourceFactory::GetCardPortrait(std::string id, int stars, SpriteCallback onFinished, Image img,
                                                bool isSquare) {
  // One number covers all attempts below, so a newer request for the image outdates the whole
  // search.
  int64_t requestNumber = StartRequest(img);
  int preferredStars = Db::SpellKind::OfCard(id).HasOnePortrait ? 1 : std::min(stars, MaxStars);
  const char* suffix = isSquare ? "_square" : "";
  Ref<const Sprite> portrait;
  // If there is no portrait for this number of stars, try more stars, then fewer, and finally the placeholder.
  for (int attempt = 0; !portrait && attempt <= MaxStars; attempt++) {
    int portraitStars = preferredStars + attempt;
    // Wraps around after five stars. With 3 preferred stars, the attempts use 3, 4, 5, 1 and 2,
    // and the sixth one loads the placeholder.
    if (portraitStars > MaxStars) portraitStars -= MaxStars;
    std::string path = attempt < MaxStars ? fmt::format("Sprites/CardPortraits/img_{}_{}{}", id, portraitStars, suffix)
                                          : fmt::format("Sprites/CardPortraits/img_Placeholder1{}", suffix);
    // The optional tells a load that is still running (empty) from one that found no sprite
    // (contains null). It is shared with the callback, which stays in the queue even if this
    // coroutine is cancelled.
    auto result = std::make_shared<std::optional<Ref<const Sprite>>>();
    LoadSprite(std::move(path), [result](Ref<const Sprite> sprite) { *result = sprite; });
    // There is nothing to wait for if LoadSprite has already called back.
    if (!*result) co_await Engine::Until([&] { return result->has_value(); });
    portrait = **result;
  }
  if (!IsLatestRequest(img, requestNumber)) co_return;
  onFinished(portrait);
  // If even the placeholder is missing, the callback gets null and the image stays hidden.
  if (portrait) ShowImage(img);
}

Ref<const Sprite> AsyncResourceFactory::GetPlaceholderIcon() {
  return Res()->Load<const Sprite>("Sprites/Items/Placeholder/item_placeholder");
}

// Panels.

void AsyncResourceFactory::GetPanel(std::string path, ObjectCallback onFinished) {
  Engine::Run(this, Res()->LoadPrefab(std::move(path), [=](const Ref<Object>& original) {
    onFinished(original ? Res()->Instantiate(original) : nullptr);
  }));
}

void AsyncResourceFactory::GetShopOffer(std::string_view offerId, ObjectCallback onFinished) {
  GetPanel(fmt::format("Prefabs/ShopOffers/{}", offerId), std::move(onFinished));
}

void AsyncResourceFactory::GetEventInfo(std::string_view eventId, ObjectCallback onFinished) {
  GetPanel(fmt::format("Prefabs/Events/{}", eventId), std::move(onFinished));
}

void AsyncResourceFactory::CreateSummonerPortrait(Ref<Object> parent, bool isPlayer, std::string bodyId,
                                                  ObjectCallback onFinished) {
  if (bodyId.empty()) bodyId = SummonerMale;
  // Only these two bodies have a layered template of their own. Any other id gets the SummonerIcon
  // template, whose single image is filled in below.
  bool isSummoner = bodyId == SummonerMale || bodyId == SummonerFemale;
  const char* templateName = "SummonerIcon";
  if (bodyId == SummonerMale) templateName = "SummonerPortrait";
  if (bodyId == SummonerFemale) templateName = "SummonerFemalePortrait";
  GetPanel(fmt::format("Prefabs/Ui/Components/Menu/{}", templateName), [=, this](const Ref<Object>& avatar) {
    if (avatar && !parent) return Res()->DestroyGameObject(avatar);  // The screen was closed in the meantime.
    if (avatar) {
      avatar->Name = bodyId;
      avatar->SetParent(parent, Engine::KeepTransform::Local);
      avatar->Get<Engine::Rectangle>()->Fill();
      Ref<SummonerIcon> icon = avatar->Get<SummonerIcon>();
      if (isSummoner && icon) icon->Init(bodyId, isPlayer);
    }
    // For other characters, this happens before the face has been loaded.
    if (onFinished) onFinished(avatar);
    if (!avatar || isSummoner) return;
    // Other characters have no layers, only an image of their face.
    Image image = avatar->FindInChildren<Engine::Image>(Engine::Include::Inactive);
    if (!image) return;
    GetProfileIcon(
        bodyId,
        [=, this](Ref<const Sprite> face) {
          if (face) return image->SetSprite(face);
          // There is no image of this character, so show the default summoner instead.
          Res()->DestroyGameObject(avatar);
          // The empty id selects SummonerMale, which never reaches this step, so this repeats only
          // once. `onFinished` is then called a second time, with the avatar that replaces the
          // destroyed one.
          CreateSummonerPortrait(parent, isPlayer, "", onFinished);
        },
        image);
  });
}

}  // namespace App
