#include <fmt/format.h>

#include <cmath>

#include "engine/canvas/label.h"
#include "engine/core/world.h"
#include "gallery.h"
#include "motion/material_animators.h"

namespace {

// Writes what the components on its picture are called, and their values as they are now.
class ShowsValues final : public Engine::Component {
public:
  Ref<Engine::Object> Picture;
  Ref<Engine::Label> Values;
  FIELDS(Required(Picture), Required(Values))

  void Frame() override {
    std::string text;
    for (Engine::Component* component : Picture->Components()) {
      if (!IsShown(component->Class().Name)) continue;
      text += (text.empty() ? "" : "\n") + fmt::format("<b>{}</b>", component->Class().Name);
      Json fields = component->Class().FieldsOf().Write(component->Class().Record(*component), {.EnumNames = true});
      for (auto [name, value] : fields) {
        if (value.IsNumber()) text += fmt::format("\n{} {:.2f}", name, value.Float());
        else if (value.IsText() && !value.RawText().empty()) text += fmt::format("\n{} {}", name, value.RawText());
      }
    }
    Values->SetText(text);
  }

private:
  static bool IsShown(const std::string& name) { return name != "Rectangle" && name != "Image" && name != "SpriteRenderer" && name != "HasWaves"; }
};

// Soft waves for the mask on its object.
class HasWaves final : public Engine::Component {
public:
  void Created() override {
    constexpr int size = 64;
    Engine::Pixels pixels(size, size);
    for (int y = 0; y < size; y++) {
      for (int x = 0; x < size; x++) pixels.At(x, y)[3] = static_cast<uint8_t>(128 + 127 * std::sin(float(x + y) * 6.2832f / size));
    }
    waves = Engine::Texture::Make("Waves", pixels);
    Get<Quillon::AlphaMaskBasic>()->Mask = waves.get();
  }

private:
  std::unique_ptr<Engine::Texture> waves;
};

}  // namespace

void RegisterGalleryKit(Engine::ComponentClasses& classes) {
  classes.Add<ShowsValues>("ShowsValues");
  classes.Add<HasWaves>("HasWaves");
}
