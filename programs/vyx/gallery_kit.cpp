/*
 * Helps to present image effects: one component writes the settings of a picture's components next
 * to it, and the other makes a mask for a picture in code. ShowsValues rebuilds its text in every
 * frame, so values that are being animated can be watched as they change. MakesWaveMask draws its
 * texture once, when it is created, and keeps it for as long as it exists itself.
 */
#include <fmt/format.h>

#include <cmath>

#include "engine/canvas/label.h"
#include "engine/core/world.h"
#include "gallery.h"
#include "motion/material_animators.h"

namespace {

// Lists an image's additional components, with the current values of fields that differ from their defaults.
class ShowsValues final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Picture;
  RequiredRef<Engine::Label> Values;
  FIELDS(Picture, Values)

  void Frame() override {
    std::string text;
    for (Engine::Component* component : Picture->Components()) {
      const Engine::ComponentClass& type = component->Class();
      if (type.Name == "Rectangle" || type.Name == "Image" || type.Name == "MakesWaveMask") continue;
      // A newly made component of the same class supplies the defaults, so they needn't be listed
      // here.
      auto defaults = type.Make();
      auto writeFields = [&](Engine::Component& shownComponent) {
        // Both components are written with the same options, so that equal values also look equal
        // in the comparison.
        return type.GetFields().Write(type.Record(shownComponent), {.HasEnumNames = true});
      };
      text += (text.empty() ? "" : "\n") + fmt::format("<b>{}</b>", type.Name);
      AppendChangedValues(text, writeFields(*component), writeFields(*defaults));
    }
    Values->SetText(text);
  }

private:
  static void AppendChangedValues(std::string& text, JsonView current, JsonView defaults) {
    for (auto [name, value] : current) {
      // "Target" is left out even if it differs from the default.
      if (value == defaults[name] || name == "Target") continue;
      // Nested objects are compared field by field, so only their changed parts appear, under
      // their own names and without that of the object.
      if (value.IsObject()) AppendChangedValues(text, value, defaults[name]);
      else if (value.IsNumber()) text += fmt::format("\n{} {:.2f}", name, value.Float());
      else if (value.IsBool()) text += fmt::format("\n{} {}", name, value.Bool() ? "on" : "off");
      else text += fmt::format("\n{} {}", name, value.IsText() ? value.Text() : value.Write());
    }
  }
};

// Creates a mask with soft waves for its object.
class MakesWaveMask final : public Engine::Component {
public:
  void Created() override {
    constexpr int size = 64;
    Engine::Pixels pixels(size, size);
    for (int y = 0; y < size; y++) {
      // Writes only the alpha channel, as diagonal waves between about 1 and 255: x + y = 16 gives
      // the peak, 48 the trough. One full wave fits into 64 pixels, so opposite edges match if the
      // texture repeats.
      for (int x = 0; x < size; x++) pixels.At(x, y)[3] = uint8_t(128 + 127 * std::sin(float(x + y) * 6.2832f / size));
    }
    waves = Engine::Texture::Make("Waves", pixels);
    Get<Quillon::AlphaMaskBasic>()->Mask = waves.get();
  }

private:
  // Owns the texture, because the mask only gets a plain pointer to it.
  std::unique_ptr<Engine::Texture> waves;
};

}  // namespace

void RegisterGalleryKit(Engine::ComponentRegistry& classes) { classes.Add<ShowsValues, MakesWaveMask>(); }
