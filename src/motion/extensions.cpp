#include "motion/extensions.h"

#include <fmt/format.h>

#include <charconv>

#include "engine/core/object.h"
#include "motion/math_helper.h"

namespace Quillon::Extensions {

std::string ToHexString(Color color) {
  using MathUtil::ConvertToByte;
  return fmt::format("#{:02X}{:02X}{:02X}", ConvertToByte(color.r), ConvertToByte(color.g), ConvertToByte(color.b));
}

int ExtractNumber(const std::string& text) {
  size_t digits = text.find_first_of("0123456789");
  int number = -1;
  if (digits != text.npos) std::from_chars(text.data() + digits, text.data() + text.size(), number);
  return number;
}

void SetPivot(Engine::Rectangle& rect, Vector2 pivot) {
  Vector2 shift = pivot - rect.Pivot(), size = rect.Size();
  Vector3 place = rect.Owner()->LocalPosition();
  rect.SetPivot(pivot);
  rect.Owner()->SetLocalPosition({place.x + shift.x * size.x, place.y + shift.y * size.y, place.z});
}

Vector2 SwitchToRectTransform(const Engine::Rectangle& from, const Engine::Rectangle& to) {
  Vector2 middle = to.Owner()->ToLocal(from.Owner()->ToWorld(from.Area().Center())).xy();
  return to.AnchoredPosition() + middle - to.Area().Center();
}

}  // namespace Quillon::Extensions
