#include "motion/blur.h"

#include <algorithm>
#include <cmath>

#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/scene_renderer.h"
#include "motion/capture.h"

namespace Quillon {

using Engine::Pixels;

// Moves a window along each line. Each step adds one pixel to the sum and removes another, so the radius doesn't affect
// the speed.
static Pixels BlurLines(const Pixels& from, int radius, bool isDown) {
  Pixels to(from.Width, from.Height);
  int lines = isDown ? from.Width : from.Height, length = isDown ? from.Height : from.Width;
  int window = 2 * radius + 1;
  for (int line = 0; line < lines; line++) {
    auto at = [&](int place) {
      place = std::clamp(place, 0, length - 1);
      return isDown ? from.At(line, place) : from.At(place, line);
    };
    int sum[3] = {};
    for (int i = -radius; i <= radius; i++) {
      for (int part = 0; part < 3; part++) sum[part] += at(i)[part];
    }
    for (int i = 0; i < length; i++) {
      uint8_t* pixel = isDown ? to.At(line, i) : to.At(i, line);
      for (int part = 0; part < 3; part++) {
        pixel[part] = uint8_t(sum[part] / window);
        sum[part] += at(i + radius + 1)[part] - at(i - radius)[part];
      }
      pixel[3] = 255;
    }
  }
  return to;
}

Pixels LinearBlur(Pixels image, int radius, int iterations) {
  for (; iterations > 0; iterations--) image = BlurLines(BlurLines(image, radius, false), radius, true);
  return image;
}

Pixels BlurImage(const Pixels& image, int blurSize, bool horizontal) {
  Pixels blurred(image.Width, image.Height);
  int length = horizontal ? image.Width : image.Height;
  for (int y = 0; y < image.Height; y++) {
    for (int x = 0; x < image.Width; x++) {
      int middle = horizontal ? x : y, sum[3] = {}, count = 0;
      auto add = [&](int at) {
        for (int part = 0; part < 3; part++) sum[part] += (horizontal ? image.At(at, y) : image.At(x, at))[part];
        count++;
      };
      for (int at = middle; at < std::min(middle + blurSize, length); at++) add(at);
      for (int at = middle; at >= std::max(middle - blurSize + 1, 1); at--) add(at);
      for (int part = 0; part < 3; part++) blurred.At(x, y)[part] = uint8_t(sum[part] / count);
      blurred.At(x, y)[3] = 255;
    }
  }
  return blurred;
}

Pixels FastBlur(Pixels image, int radius, int iterations, int width, int height) {
  if (image.Width != width || image.Height != height) image = ScaleTexture(image, width, height);
  for (; iterations > 0; iterations--) image = BlurImage(BlurImage(image, radius, true), radius, false);
  return image;
}

Pixels ScaleTexture(const Pixels& source, int width, int height) {
  Pixels scaled(width, height);
  for (int y = 0; y < height; y++) {
    for (int x = 0; x < width; x++) {
      float left = float(x * source.Width) / float(width), top = float(y * source.Height) / float(height);
      int x0 = int(left), y0 = int(top), x1 = std::min(x0 + 1, source.Width - 1),
          y1 = std::min(y0 + 1, source.Height - 1);
      for (int part = 0; part < 4; part++) {
        float above = Lerp(source.At(x0, y0)[part], source.At(x1, y0)[part], left - float(x0)),
              below = Lerp(source.At(x0, y1)[part], source.At(x1, y1)[part], left - float(x0));
        scaled.At(x, y)[part] = uint8_t(std::lround(Lerp(above, below, top - float(y0))));
      }
    }
  }
  return scaled;
}

std::unique_ptr<Engine::Sprite> ScreenshotHelper::TakeScreenshot(int width, int blurRadius, int blurIterations) {
  Ref<Engine::Object> eye = Engine::World::Current().FindTagged("MainCamera");
  if (!eye || !Engine::SceneRenderer::Current()) return nullptr;
  int height = int(float(width) / Engine::Screen.Aspect());
  Pixels seen = Lib::Vis::RenderToPixels(*eye->Get<Engine::Camera>(), width, height);
  auto sprite = Engine::Sprite::Make("Screenshot", LinearBlur(std::move(seen), blurRadius, blurIterations));
  sprite->PixelsPerUnit = 1;
  return sprite;
}

}  // namespace Quillon
