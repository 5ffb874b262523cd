/*
 * Independent helpers that convert colours and text, search child objects, and copy or align
 * rectangles and images. They keep no state, and their results or the objects passed to them carry
 * all effects.
 */
#include "motion/extensions.h"

#include <fmt/format.h>

#include <charconv>
#include <limits>

#include "base/numbers.h"
#include "engine/core/object.h"
#include "motion/math_helper.h"

namespace Quillon::Extensions {

std::string ToHexString(Color color) {
  using MathUtil::ConvertToByte;
  // Each channel is padded to two digits, so 10 becomes "0A". Alpha is left out.
  return fmt::format("#{:02X}{:02X}{:02X}", ConvertToByte(color.r), ConvertToByte(color.g), ConvertToByte(color.b));
}

int ExtractNumber(const std::string& text) {
  size_t firstDigit = text.find_first_of("0123456789");
  // Also stays -1 if the number is too large for an int, because from_chars then leaves it
  // unchanged. A minus sign is skipped: "x-12" gives 12.
  int number = -1;
  if (firstDigit != text.npos) std::from_chars(text.data() + firstDigit, text.data() + text.size(), number);
  return number;
}

float ExtractDecimalNumber(const std::string& text) {
  constexpr const char* digits = "0123456789";
  constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
  size_t start = text.find_first_of(digits);
  if (start == text.npos) return notANumber;
  // The first character that isn't a digit ends the number, so "Price 3.75" gives 3. If there is
  // none, `end` is npos and substr stops at the end of the text.
  size_t end = text.find_first_not_of(digits, start);
  return ParseFloat(text.substr(start, end - start)).value_or(notANumber);
}

Ref<Engine::Object> FindChildByTag(const Ref<Engine::Object>& parent, std::string_view tag) {
  // An empty tag finds nothing, rather than the first child without a tag.
  if (!parent || tag.empty()) return nullptr;
  for (const Ref<Engine::Object>& child : parent->Children()) {
    if (child->Tag == tag) return child;
  }
  return nullptr;
}

void CopyFrom(Engine::Rectangle& rectangle, const Engine::Rectangle& other) {
  rectangle.SetAnchors(other.AnchorMin(), other.AnchorMax());
  rectangle.SetSizeDelta(other.SizeDelta());
  rectangle.SetAnchoredPosition(other.AnchoredPosition());
}

// Unlike CopyFrom, this leaves the anchors alone, so the full size is passed instead of the other
// rectangle's size delta.
void CopySize(Engine::Rectangle& rectangle, const Engine::Rectangle& other) {
  rectangle.Owner()->SetLocalScale(other.Owner()->LocalScale());
  rectangle.SetSizeDelta(other.Size());
  rectangle.SetPivot(other.Pivot());
  rectangle.SetAnchoredPosition(other.AnchoredPosition());
}

void CopyFrom(Engine::Image& image, const Engine::Image& other) {
  // Goes through the registered fields, so a field that is added to them is copied too unless it
  // is excluded here by name.
  for (const Field& field : Fields::Of<Engine::Image>().All()) {
    // `image` keeps its own material and touch setting.
    bool shouldCopy = field.JsonName != "Touch" && field.JsonName != "Material";
    if (shouldCopy) field.Type->Copy(field.AddressIn(&image), field.AddressIn(&other));
  }
  image.MarkDirty();
}

void SetPivot(Engine::Rectangle& rectangle, Vector2 pivot) {
  // Read the old pivot, size and position before changing the pivot. Going from (0, 0) to (0.5,
  // 0.5) at a size of 100 x 40 moves the position by (50, 20).
  Vector2 pivotChange = pivot - rectangle.Pivot(), size = rectangle.Size();
  Vector3 position = rectangle.Owner()->LocalPosition();
  rectangle.SetPivot(pivot);
  // A rectangle's position is that of its pivot, so changing the pivot moved the rectangle. Move it back.
  rectangle.Owner()->SetLocalPosition(
      {position.x + pivotChange.x * size.x, position.y + pivotChange.y * size.y, position.z});
}

Vector2 SwitchToRectTransform(const Engine::Rectangle& from, const Engine::Rectangle& to, bool centerX) {
  // The position of `from` in the local space of `to` is the distance still to cover. With
  // `centerX`, a `from` that is 100 wide and anchored at 0 adds 0.5 * 100 = 50.
  Vector2 distance = to.Owner()->ToLocal(from.Owner()->Position()).xy();  // Objects are positioned by their pivots.
  // Treat `from` as if it were anchored to the centre.
  if (centerX) distance.x += (0.5f - from.AnchorMin().x) * from.Size().x;
  return to.AnchoredPosition() + distance;
}

}  // namespace Quillon::Extensions
