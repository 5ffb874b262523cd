/*
 * Makes the canvas components available to a world: adds their classes to its registry, gives
 * templates short words for Rectangle fields and adds a loader that builds Styles from a folder of
 * JSON files. The styles are then loaded through that loader, so it has to be added first. A
 * handler on SceneLoaded stays behind and empties a full glyph cache after a scene has loaded.
 */
#include "engine/canvas/register.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/dropdown.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/slider.h"
#include "engine/canvas/styles.h"
#include "engine/canvas/text_field.h"
#include "engine/core/world.h"
#include "engine/draw/glyph_cache.h"
#include "engine/draw/scene_renderer.h"
#include "engine/draw/world_text.h"
#include "engine/system/log.h"

namespace Engine {

// Clears the glyph cache if it is full. Called between scenes, where the delay goes unnoticed.
static void TrimGlyphCache(World& world) {
  if (!GlyphCache::IsFull()) return;
  GlyphCache::ClearCache();
  // What was built before the clearing may still rely on glyphs that are gone, so all graphics and
  // texts are marked dirty, even inactive ones, which could be shown later.
  for (const Ref<Graphic>& graphic : world.GetAll<Graphic>(Include::Inactive)) graphic->MarkDirty();
  for (const Ref<WorldText>& text : world.GetAll<WorldText>(Include::Inactive)) text->MarkDirty();
  if (SceneRenderer* sceneRenderer = SceneRenderer::Current()) sceneRenderer->IsStale = true;
}

void RegisterCanvas(World& world) {
  ComponentRegistry& classes = world.Classes;
  classes.Add<Canvas, Raycaster, IgnoreTouches, ClipMask, EventSystem, Rectangle, Row, Column, Grid, ContentFit>();
  classes.Add<LayoutElement, Image, RawImage, Label, Button, Toggle, Slider, TextField, Dropdown, ScrollView>();

  constexpr std::pair<const char*, const char*> shorthands[] = {
      {"anchor", "Anchor"}, {"size", "Size"}, {"pivot", "Pivot"}, {"margin", "Margin"}};
  for (auto [word, field] : shorthands) world.Templates.AddShorthand(word, "Rectangle", field);

  world.Assets.AddLoader<Styles>([&assets = world.Assets](const std::string& folder) {
    auto styles = std::make_unique<Styles>();
    for (const std::string& path : assets.List(folder, ".json")) {
      // All files are read into the same object, so a shape from one file can be combined with a
      // paint from another.
      RunGuarded(path, [&] { styles->Read(Json::Parse(assets.Read(path, ".json"), path + ".json")); });
    }
    return styles;
  });
  // Instance() loads through World::Current(), so that has to be this world already, or the loader
  // added above isn't used.
  Styles::Instance();  // Load the styles now, because they define the colour names that templates use.
  world.SceneLoaded.Add([&world](const std::string&) { TrimGlyphCache(world); });
}

}  // namespace Engine
