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

constexpr double MaxWait = 0.2;  // Seconds. If a sprite takes longer, the next one is loaded at the same time.
constexpr float FadeTime = 0.15f;
constexpr int MaxStars = 5;
constexpr std::string_view SummonerMale = "SummonerMale";
constexpr std::string_view SummonerFemale = "SummonerFemale";

Ref<ResourceManager> Res() { return ResourceManager::Current(); }

// Returns a copy with this name, or null if there is no original.
Ref<Object> Make(const Ref<Object>& original, const std::string& name) {
  if (!original) return nullptr;
  Ref<Object> object = Res()->Instantiate(original);
  object->Name = name;
  return object;
}

}  // namespace

// Figures.

Ref<Object> AsyncResourceFactory::MakeFigure(const Ref<Object>& prototype, int stars, const std::string& name) {
  Ref<FigurePrototype> figure = prototype ? prototype->Get<FigurePrototype>() : nullptr;
  Ref<Object> object = figure ? Make(figure->GetBattleVisual(stars), name) : nullptr;
  if (object) figure->PrepareFigure(*object);
  return object;
}

Coroutine AsyncResourceFactory::CreateUnit(std::string prototypeId, int stars, ObjectCallback onFinished) {
  const std::string folder = "Prefabs/Battle/Units/Prototypes/";
  return Res()->LoadPrefab(folder + prototypeId, [=, this](Ref<Object> prototype) {
    if (!prototype) prototype = Res()->LoadPrefab(folder + "Placeholder");
    onFinished(MakeFigure(prototype, stars, prototypeId));
  });
}

Coroutine AsyncResourceFactory::CreateCharacter(std::string definitionId, ObjectCallback onFinished) {
  const std::string folder = "Prefabs/Battle/Characters/Prototypes/";
  return Res()->LoadPrefab(folder + definitionId, [=, this](Ref<Object> prototype) {
    std::string name = prototype ? definitionId : std::string(SummonerMale);
    if (!prototype) prototype = Res()->LoadPrefab(folder + name);
    onFinished(MakeFigure(prototype, 1, name));
  });
}

Coroutine AsyncResourceFactory::LoadSummonerCustoms(std::string category, ObjectCallback onFinished) {
  if (Ref<Object> existing = Engine::World::Current().FindTagged(category)) {
    onFinished(existing);
    co_return;
  }
  ObjectCallback make = [=](const Ref<Object>& original) {
    // Another request may have created it in the meantime.
    Ref<Object> existing = Engine::World::Current().FindTagged(category);
    onFinished(existing ? existing : Make(original, category));
  };
  co_await Res()->LoadPrefab("Prefabs/Battle/Characters/Customisations/" + category, make);
}

// The queue of sprites.

void AsyncResourceFactory::LoadSprite(std::string path, Loaded onFinished) {
  spritesToLoad.push_back({++lastNumber, std::move(path), std::move(onFinished)});
  if (spritesToLoad.size() == 1) ProcessQueue();
}

void AsyncResourceFactory::ProcessQueue() {
  auto next = std::ranges::find(spritesToLoad, false, &SpriteToLoad::LoadInProgress);
  if (next == spritesToLoad.end()) return;
  next->LoadInProgress = true;
  next->TimeStamp = Engine::Time.UnscaledNow;
  Engine::Run(this,
              Res()->LoadAsync<const Sprite>(
                  next->Path, [this, number = next->Number, onFinished = next->OnFinished](Ref<const Sprite> sprite) {
                    std::erase_if(spritesToLoad, [&](const SpriteToLoad& entry) { return entry.Number == number; });
                    Engine::RunGuarded("the callback of a sprite", [&] { onFinished(sprite); });
                    ProcessQueue();
                  }));
}

void AsyncResourceFactory::Frame() {
  if (spritesToLoad.empty() || !spritesToLoad.front().LoadInProgress) return;
  if (Engine::Time.UnscaledNow - spritesToLoad.front().TimeStamp < MaxWait) return;
  spritesToLoad.pop_front();  // Loading continues, but the queue no longer waits for it.
  ProcessQueue();
}

// Sprites for images.

int64_t AsyncResourceFactory::StartRequest(const Image& img) {
  if (!img) return 0;
  img->SetEnabled(false);
  std::erase_if(imageRequests, [&](const ImageRequest& request) { return !request.Target || request.Target == img; });
  return imageRequests.emplace_back(img, ++lastNumber).Number;
}

bool AsyncResourceFactory::IsNewest(const Image& img, int64_t request) const {
  if (request == 0) return true;  // The request isn't for an image.
  return img && std::ranges::any_of(imageRequests, [&](const ImageRequest& newest) {
           return newest.Target == img && newest.Number == request;
         });
}

void AsyncResourceFactory::Show(const Image& img) const {
  if (!img) return;
  img->SetEnabled(true);
  if (Experimentation && Experimentation->Passes(Experimentation::SpritesFade)) Lib::Ui::Fader::FadeIn(img, FadeTime);
}

void AsyncResourceFactory::GetIcon(std::string path, Loaded onFinished, Image img) {
  LoadSprite(std::move(path), [=, this, request = StartRequest(img)](Ref<const Sprite> sprite) {
    if (!IsNewest(img, request)) return;
    onFinished(sprite);
    Show(img);
  });
}

void AsyncResourceFactory::GetItemIcon(std::string_view itemId, Loaded onFinished, Image img,
                                       Ref<Engine::SpriteRenderer> ren) {
  if (ren) ren->SetEnabled(false);
  GetIcon(
      fmt::format("Sprites/Items/{}", itemId),
      [=](Ref<const Sprite> sprite) {
        onFinished(sprite);
        if (ren) ren->SetEnabled(true);
      },
      img);
}

void AsyncResourceFactory::GetProfileIcon(std::string_view unitId, Loaded onFinished, Image img) {
  GetIcon(fmt::format("Sprites/Profiles/{}", unitId), std::move(onFinished), img);
}

void AsyncResourceFactory::GetLandingPortalImage(std::string_view portalName, Loaded onFinished, Image img) {
  GetIcon(fmt::format("Sprites/Landing/ep_{}", portalName), std::move(onFinished), img);
}

void AsyncResourceFactory::GetShopItemIcon(std::string_view spritePath, Loaded onFinished, Image img) {
  GetIcon(std::string(spritePath), std::move(onFinished), img);
}

void AsyncResourceFactory::GetCustomisationIcon(std::string_view itemId, Loaded onFinished, Image img) {
  GetIcon(fmt::format("Sprites/CustomisationIcons/{}", itemId), std::move(onFinished), img);
}

void AsyncResourceFactory::GetUnitSkillIcon(std::string_view skillId, Loaded onFinished, Image img) {
  GetIcon(fmt::format("Sprites/UnitSkills/img_{}", skillId), std::move(onFinished), img);
}

void AsyncResourceFactory::GetEpisodeIntro(std::string_view episode, std::string_view imgName, Loaded onFinished,
                                           Image img) {
  LoadSprite(fmt::format("Sprites/EpisodeIntro/{}Intro/{}", episode, imgName),
             [=, this, request = StartRequest(img)](Ref<const Sprite> sprite) {
               if (IsNewest(img, request)) onFinished(sprite);
             });
}

Coroutine AsyncResourceFactory::GetCardPortrait(std::string id, int stars, Loaded onFinished, Image img, bool squared) {
  int64_t request = StartRequest(img);
  int first = Db::SpellKind::OfCard(id).HasOnePortrait ? 1 : std::min(stars, MaxStars);
  const char* suffix = squared ? "_square" : "";
  Ref<const Sprite> found;
  // If there is no portrait for this number of stars, tries more stars, then fewer, and finally the placeholder.
  for (int attempt = 0; !found && attempt <= MaxStars; attempt++) {
    int number = first + attempt;
    if (number > MaxStars) number -= MaxStars;
    std::string path = attempt < MaxStars ? fmt::format("Sprites/CardPortraits/img_{}_{}{}", id, number, suffix)
                                          : fmt::format("Sprites/CardPortraits/img_Placeholder1{}", suffix);
    auto result = std::make_shared<std::optional<Ref<const Sprite>>>();
    LoadSprite(std::move(path), [result](Ref<const Sprite> sprite) { *result = sprite; });
    if (!*result) co_await Engine::Until([&] { return result->has_value(); });
    found = **result;
  }
  if (!IsNewest(img, request)) co_return;
  onFinished(found);
  if (found) Show(img);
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
  bool isSummoner = bodyId == SummonerMale || bodyId == SummonerFemale;
  const char* name = "SummonerIcon";
  if (bodyId == SummonerMale) name = "SummonerPortrait";
  if (bodyId == SummonerFemale) name = "SummonerFemalePortrait";
  GetPanel(fmt::format("Prefabs/Ui/Components/Menu/{}", name), [=, this](const Ref<Object>& avatar) {
    if (avatar && !parent) return Res()->DestroyGameObject(avatar);  // The screen was closed in the meantime.
    if (avatar) {
      avatar->Name = bodyId;
      avatar->SetParent(parent, Engine::KeepTransform::Local);
      avatar->Get<Engine::Rectangle>()->Fill();
      if (Ref<SummonerIcon> icon = isSummoner ? avatar->Get<SummonerIcon>() : nullptr) icon->Init(bodyId, isPlayer);
    }
    if (onFinished) onFinished(avatar);
    Image image = avatar && !isSummoner ? avatar->FindInChildren<Engine::Image>(Engine::Include::Inactive) : nullptr;
    if (!image) return;
    GetProfileIcon(
        bodyId,
        [=, this](Ref<const Sprite> face) {
          if (face) return image->SetSprite(face);
          Res()->DestroyGameObject(avatar);
          CreateSummonerPortrait(parent, isPlayer, "", onFinished);
        },
        image);
  });
}

}  // namespace App
