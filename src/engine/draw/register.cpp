/*
 * Tells a World which drawing components exist and how an asset path becomes a sprite, texture,
 * material or font. A loader answers null for a path that it doesn't recognize, and throws if a
 * font's description exists but none of its files does. The loaders build on each other through
 * Assets: a material loads its texture, a placeholder sprite loads a font, and text finds its
 * sprites. Packed pictures are indexed when the first sprite is loaded, but their pixels are
 * unpacked only when the texture atlas asks for a strip.
 */
#include "engine/draw/register.h"

#include <fmt/format.h>

#include <map>
#include <utility>

#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/embossed_font.h"
#include "engine/draw/packed_image.h"
#include "engine/draw/particles.h"
#include "engine/draw/placeholder.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/text.h"
#include "engine/draw/texture_atlas.h"
#include "engine/draw/trail.h"
#include "engine/draw/world_text.h"
#include "engine/system/log.h"

namespace Engine {
namespace {

// The images that the build packed into files. If several names refer to the same image, they share a texture.
class Drawings {
public:
  // Reads only the indexes. The pixels stay in the .bin files, and each entry just remembers where
  // its own begin and how many bytes they take.
  explicit Drawings(const Assets& assets) {
    for (const std::string& index : assets.List("Drawings/", ".json")) {
      // One string for the whole index, shared by its entries. MakeSprite uses its address as part
      // of the texture key, so a separate copy per entry would give each name a texture of its
      // own.
      auto file = std::make_shared<const std::string>(assets.File(index, ".bin").string());
      Json pictures = Json::Parse(assets.Read(index, ".json"), index);
      for (auto [name, entry] : pictures["Pictures"]) {
        // An entry is [offset, size, width, height, pivot x, pivot y, pixels per unit, border]. The last four are
        // optional.
        Drawing drawing{{file, size_t(entry[0].Int()), size_t(entry[1].Int())}, entry[2].Int(), entry[3].Int()};
        // The pivot and the pixels per unit come as a group: if the fifth value is there, the next
        // two are read as well. Without them, the defaults of Drawing apply: the centre and 100.
        if (!entry[4].IsAbsent()) {
          drawing.Pivot = {entry[4].Float(), entry[5].Float()};
          drawing.PixelsPerUnit = entry[6].Float();
        }
        if (!entry[7].IsAbsent()) drawing.Border = entry[7].Float();
        drawings.Set(name, drawing);
      }
    }
  }

  // Returns null for an unknown name, so that LoadSprite can go on to look for an image file.
  std::unique_ptr<Sprite> MakeSprite(const std::string& path) {
    const Drawing* drawing = drawings.Find(path);
    if (!drawing) return nullptr;
    auto sprite = std::make_unique<Sprite>();
    // Creates an empty slot when a picture is used for the first time. Another name with the same
    // file and offset finds the texture in it, but still gets its own Sprite, with its own pivot,
    // scale and border.
    std::unique_ptr<Texture>& texture = textures[{drawing->Packed.File.get(), drawing->Packed.Offset}];
    if (!texture) {
      // No pixels are passed here. The page gets a function that delivers them strip by strip
      // instead.
      texture = Texture::Make(path, drawing->Width, drawing->Height, nullptr);
      TextureAtlas::Page& page = TextureAtlas::Instance().Pages[size_t(texture->Page)];
      // The captured pointer leads into `drawings`, which must not change after the constructor,
      // or the pointer could dangle. For the same reason, this object has to live as long as the
      // page may call the function. `top` is a row of pixels: twice StripHeight asks for strip 2.
      page.ReadStrip = [drawing, path](Pixels& strip, int top) {
        drawing->Packed.Read(top / TextureAtlas::StripHeight, strip, path);
      };
    }
    sprite->Texture = texture.get();
    sprite->Area = {0, 0, float(drawing->Width), float(drawing->Height)};
    sprite->Pivot = drawing->Pivot;
    sprite->PixelsPerUnit = drawing->PixelsPerUnit;
    sprite->Border = {drawing->Border, drawing->Border, drawing->Border, drawing->Border};
    return sprite;
  }

private:
  struct Drawing {
    PackedImage Packed;
    int Width, Height;
    Vector2 Pivot = {0.5f, 0.5f};
    float PixelsPerUnit = 100;
    float Border = 0;
  };

  Lib::DbDictionary<std::string, Drawing> drawings;
  // Owns the textures, while sprites hold plain pointers to them. The key is the address of the
  // shared file name, together with the offset in that file.
  std::map<std::pair<const std::string*, size_t>, std::unique_ptr<Texture>> textures;
};

Pixels ReadImage(const Assets& assets, const std::string& path, const char* extension) {
  return DecodeImage(assets.Read(path, extension), path + extension);
}

// If both files exist, the .png wins. Null means that there is neither.
const char* ImageExtension(const Assets& assets, const std::string& path) {
  if (assets.Has(path, ".png")) return ".png";
  return assets.Has(path, ".jpg") ? ".jpg" : nullptr;
}

// A white sprite for plain bars and bands. Its edges are sharp at any size.
std::unique_ptr<Sprite> PlainWhite() {
  auto sprite = std::make_unique<Sprite>();
  sprite->Texture = &Texture::White();
  // Leaves 2 pixels on each side (2 + 4 + 2 = 8), so filtering at the edge of the area still finds
  // only white.
  sprite->Area = {2, 2, 4, 4};  // The middle of the 8 x 8 texture.
  // 4 pixels at 50 per unit are 0.08 units, just like 8 pixels at 100.
  sprite->PixelsPerUnit = 50;   // Half the usual value, so that the sprite is as large as the whole texture.
  return sprite;
}

// The order matters: the name "white" is reserved, and a packed picture hides an image file with
// the same path.
std::unique_ptr<Sprite> LoadSprite(const Assets& assets, Drawings& drawings, const std::string& path) {
  if (path == "white") return PlainWhite();
  if (std::unique_ptr<Sprite> sprite = drawings.MakeSprite(path)) return sprite;
  const char* extension = ImageExtension(assets, path);
  return extension ? Sprite::Make(path, ReadImage(assets, path, extension)) : nullptr;
}

// An image file takes precedence over a .json with the same path. A .json with neither "Screen"
// nor "Width" isn't a texture and gives null.
std::unique_ptr<Texture> LoadTexture(const Assets& assets, const std::string& path) {
  if (const char* extension = ImageExtension(assets, path))
    return Texture::Make(path, ReadImage(assets, path, extension));
  if (!assets.Has(path, ".json")) return nullptr;
  // The file describes a render target, whose size is either fixed or relative to the screen size.
  Json file = Json::Parse(assets.Read(path, ".json"), path);
  if (!file["Screen"].IsAbsent()) {
    float scale = file["Screen"].Float();
    // The size is computed once, from the screen's size at the time of loading, and fractions are
    // dropped: half of 1365 pixels becomes 682.
    return Texture::MakeTarget(path, int(float(Screen.Width) * scale), int(float(Screen.Height) * scale));
  }
  return file["Width"].IsAbsent() ? nullptr : Texture::MakeTarget(path, file["Width"].Int(), file["Height"].Int());
}

// The contents of a material's .json. Every field has a default, so "{}" is a valid material.
// Unknown keys are rejected when it is read, so a new key needs a field here and an entry in
// FIELDS.
struct MaterialFile {
  // Blend and Color are written with their namespaces, because these members have the same names
  // as their types.
  Engine::Blend Blend = Blend::Alpha;
  ::Color Color;
  std::string Texture;
  Lib::DbDictionary<std::string, float> Values;
  std::vector<std::string> Keywords;
  FIELDS(Blend, Color, Texture, Values, Keywords)
};

std::unique_ptr<Material> LoadMaterial(Assets& assets, const std::string& path) {
  if (!path.starts_with("Materials/") || !assets.Has(path, ".json")) return nullptr;
  auto file = ReadRecord<MaterialFile>(Json::Parse(assets.Read(path, ".json"), path), {.ShouldRejectUnknown = true});
  auto material = std::make_unique<Material>(path);
  material->Blend = file.Blend;
  material->SetColor("_Color", file.Color);
  for (const auto& [name, value] : file.Values) material->SetFloat(name, value);
  for (const std::string& keyword : file.Keywords) material->SetKeyword(keyword, true);
  if (!file.Texture.empty()) material->SetTexture("_MainTex2", assets.Load<Texture>(file.Texture));
  return material;
}

struct FontFile {
  std::vector<std::string> Files;
  std::string Then;  // The fallback font for characters missing from these files.
  GlyphStyle Look;
  float EdgeHeight = 0;  // If above 0, this is an EmbossedFont.
  Color Edge;
  FIELDS(Files, Then, Look, EdgeHeight, Edge)
};

FontFile ReadFontFile(const Assets& assets, const std::string& path) {
  return ReadRecord<FontFile>(Json::Parse(assets.Read(path, ".json"), path), {.ShouldRejectUnknown = true});
}

// Returns the files of a font, followed by those of its fallback fonts.
std::vector<std::filesystem::path> FindFontFiles(const Assets& assets, FontFile font) {
  std::vector<std::filesystem::path> files;
  while (true) {
    for (const std::string& name : font.Files) {
      for (const char* extension : {".woff", ".ttf", ".ttc"}) {
        // A name can contribute several files, in the order of the extensions. Names without a
        // file are skipped, and LoadFont complains only if nothing is found at all.
        if (assets.Has(name, extension)) files.push_back(assets.File(name, extension));
      }
    }
    bool isCircular = files.size() > 100;
    if (font.Then.empty() || isCircular) return files;
    // `font` is a copy, so it can be overwritten. Only the Files and Then of a fallback count:
    // look and edge come from the font that was asked for.
    font = ReadFontFile(assets, font.Then);
  }
}

std::unique_ptr<Font> LoadFont(const Assets& assets, const std::string& path) {
  if (!path.starts_with("Fonts/") || !assets.Has(path, ".json")) return nullptr;
  FontFile file = ReadFontFile(assets, path);
  std::vector<std::filesystem::path> files = FindFontFiles(assets, file);
  if (files.empty()) throw Error(fmt::format("Font \"{}\": none of its files exists.", path));
  std::unique_ptr<Font> font;
  // Edge has no effect unless EdgeHeight is above 0.
  if (file.EdgeHeight > 0) {
    auto embossed = std::make_unique<EmbossedFont>(std::move(files));
    embossed->Edge = file.Edge;
    embossed->EdgeHeight = file.EdgeHeight;
    font = std::move(embossed);
  } else {
    font = std::make_unique<Font>(std::move(files));
  }
  font->Style = file.Look;
  return font;
}

// Adds the materials that DynamicShaderCore and others load by path.
void AddPlainMaterials(Assets& assets) {
  // Pairs of a material's name and its blend mode. {"Additive", "Add"} creates Default/Additive,
  // Tint/AdditiveTint and Tint/Mask/AdditiveMask, all with {"Blend": "Add"}.
  constexpr std::pair<const char*, const char*> modes[] = {
      {"NoAlpha", "Opaque"}, {"Alpha", "Alpha"}, {"Additive", "Add"}, {"Multiply", "Multiply"}, {"Overlay", "Screen"}};
  for (auto [name, blend] : modes) {
    // fmt turns the doubled braces into single ones.
    std::string text = fmt::format(R"({{"Blend": "{}"}})", blend);
    assets.AddText(fmt::format("Materials/Default/{}.json", name), text);
    assets.AddText(fmt::format("Materials/Tint/{}Tint.json", name), text);
    assets.AddText(fmt::format("Materials/Tint/Mask/{}Mask.json", name), text);
  }
  assets.AddText("Materials/Default/Fill.json", "{}");
}

}  // namespace

void RegisterDraw(World& world) {
  world.Classes.Add<Camera, SpriteRenderer, SpriteMask, ParticleSystem, TrailRenderer, WorldText>();
  world.Templates.AddShorthand("sprite", "SpriteRenderer", "Sprite");

  Assets& assets = world.Assets;
  AddPlainMaterials(assets);
  // Created when the first sprite is loaded. A shared_ptr, because a std::function can only capture copyable values.
  auto drawings = std::make_shared<std::unique_ptr<Drawings>>();
  // Copies of this function share one Drawings through the pointer, so the indexes are read once
  // and names keep sharing textures.
  assets.AddLoader<Sprite>([&assets, drawings](const std::string& path) {
    if (!*drawings) *drawings = std::make_unique<Drawings>(assets);
    return LoadSprite(assets, **drawings, path);
  });
  assets.AddPlaceholder<Sprite>(
      [&assets](const std::string& path) { return MakePlaceholder(path, assets.Load<Font>("Fonts/Text")); });
  assets.AddLoader<Texture>([&assets](const std::string& path) { return LoadTexture(assets, path); });
  assets.AddLoader<Material>([&assets](const std::string& path) { return LoadMaterial(assets, path); });
  assets.AddLoader<Font>([&assets](const std::string& path) { return LoadFont(assets, path); });
  // This isn't part of the world, but refers to its assets. Registering another world redirects it
  // to that one.
  Text::FindSprite = [&assets](std::string_view name) { return assets.Load<Sprite>(name); };
}

}  // namespace Engine
