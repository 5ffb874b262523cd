/*
 * Blurs and scales images on the CPU, and makes blurred screenshots. Both blurs work on one axis
 * at a time and write to a new image, because the neighbours of a pixel must still have their old
 * values when they are read. LinearBlur keeps running sums, while BlurImage adds up the neighbours
 * again for each pixel, so its cost grows with the blur size. TakeScreenshot renders the main
 * camera and passes the result through LinearBlur.
 */
#include "motion/blur.h"

#include <algorithm>
#include <cmath>

#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/scene_renderer.h"
#include "motion/capture.h"

namespace Quillon {

using Engine::Pixels;

// Computes a moving average along each line. Each step adds one pixel to the sum and subtracts another, so the cost
// doesn't depend on the radius.
static Pixels BlurLines(const Pixels& source, int radius, bool isVertical) {
  Pixels blurred(source.Width, source.Height);
  int lineCount = isVertical ? source.Width : source.Height;
  int lineLength = isVertical ? source.Height : source.Width;
  int windowSize = 2 * radius + 1;
  for (int line = 0; line < lineCount; line++) {
    // Repeats the edge pixels beyond both ends of the line, so the window always has `windowSize`
    // pixels and the divisor stays constant.
    auto pixelAt = [&](int index) {
      index = std::clamp(index, 0, lineLength - 1);
      return isVertical ? source.At(line, index) : source.At(index, line);
    };
    int sums[3] = {};
    // The window of the first pixel. For a line of 10, 20, 60 and a radius of 1, this is 10 + 10 +
    // 20 = 40, which gives 13.
    for (int i = -radius; i <= radius; i++) {
      for (int channel = 0; channel < 3; channel++) sums[channel] += pixelAt(i)[channel];
    }
    for (int i = 0; i < lineLength; i++) {
      uint8_t* pixel = isVertical ? blurred.At(line, i) : blurred.At(i, line);
      for (int channel = 0; channel < 3; channel++) {
        pixel[channel] = uint8_t(sums[channel] / windowSize);
        // Slides the window to pixel i + 1, after the average for pixel i is stored. In the
        // example above, 40 + 60 - 10 = 90, which gives 30.
        sums[channel] += pixelAt(i + radius + 1)[channel] - pixelAt(i - radius)[channel];
      }
      pixel[3] = 255;
    }
  }
  return blurred;
}

// More iterations make the blur smoother and wider. With 0 iterations, the image is returned as it
// is, including its alpha.
Pixels LinearBlur(Pixels image, int radius, int iterations) {
  for (; iterations > 0; iterations--) image = BlurLines(BlurLines(image, radius, false), radius, true);
  return image;
}

Pixels BlurImage(const Pixels& image, int blurSize, bool horizontal) {
  Pixels blurred(image.Width, image.Height);
  int lineLength = horizontal ? image.Width : image.Height;
  for (int y = 0; y < image.Height; y++) {
    for (int x = 0; x < image.Width; x++) {
      int center = horizontal ? x : y;
      int sums[3] = {}, count = 0;
      auto addPixel = [&](int index) {
        for (int channel = 0; channel < 3; channel++)
          sums[channel] += (horizontal ? image.At(index, y) : image.At(x, index))[channel];
        count++;
      };
      // Both loops include the pixel itself, so it counts twice. The second one skips the first pixel of the line.
      int last = std::min(center + blurSize, lineLength) - 1;
      // For a blur size of 2, pixel 5 of a long line averages pixels 5, 6, 5 and 4. Near the ends
      // there are fewer pixels, so `count` is the divisor instead of a fixed window size.
      int first = std::max(center - blurSize + 1, 1);
      for (int index = center; index <= last; index++) addPixel(index);
      for (int index = center; index >= first; index--) addPixel(index);
      for (int channel = 0; channel < 3; channel++) blurred.At(x, y)[channel] = uint8_t(sums[channel] / count);
      blurred.At(x, y)[3] = 255;
    }
  }
  return blurred;
}

Pixels FastBlur(Pixels image, int radius, int iterations, int width, int height) {
  // Scaling down first makes the blur cheaper, and the same radius then covers a larger part of
  // the picture.
  if (image.Width != width || image.Height != height) image = ScaleTexture(image, width, height);
  for (; iterations > 0; iterations--) image = BlurImage(BlurImage(image, radius, true), radius, false);
  return image;
}

// Uses bilinear interpolation.
Pixels ScaleTexture(const Pixels& source, int width, int height) {
  Pixels scaled(width, height);
  for (int y = 0; y < height; y++) {
    for (int x = 0; x < width; x++) {
      float sourceX = float(x * source.Width) / float(width);
      float sourceY = float(y * source.Height) / float(height);
      // The last column has no right neighbour, so it is blended with itself. When 4 pixels are
      // scaled to 8, x = 7 maps to 3.5, and both `left` and `right` are 3.
      int left = int(sourceX), right = std::min(left + 1, source.Width - 1);
      int top = int(sourceY), bottom = std::min(top + 1, source.Height - 1);
      for (int channel = 0; channel < 4; channel++) {
        float topValue = Lerp(source.At(left, top)[channel], source.At(right, top)[channel], sourceX - float(left));
        float bottomValue =
            Lerp(source.At(left, bottom)[channel], source.At(right, bottom)[channel], sourceX - float(left));
        scaled.At(x, y)[channel] = uint8_t(std::lround(Lerp(topValue, bottomValue, sourceY - float(top))));
      }
    }
  }
  return scaled;
}

std::unique_ptr<Engine::Sprite> ScreenshotHelper::TakeScreenshot(int width, int blurRadius, int blurIterations) {
  Ref<Engine::Object> camera = Engine::World::Current().FindTagged("MainCamera");
  // Without a renderer, RenderToPixels would return an image with nothing drawn in it, so return
  // null instead. Callers must handle null.
  if (!camera || !Engine::SceneRenderer::Current()) return nullptr;
  // Keeps the screen's proportions: a width of 270 at an aspect ratio of 0.5625 gives a height of
  // 480.
  int height = int(float(width) / Engine::Screen.Aspect());
  Pixels screenshot = Lib::Vis::RenderToPixels(*camera->Get<Engine::Camera>(), width, height);
  auto sprite = Engine::Sprite::Make("Screenshot", LinearBlur(std::move(screenshot), blurRadius, blurIterations));
  sprite->PixelsPerUnit = 1;
  return sprite;
}

}  // namespace Quillon
