#include "figure/figure.h"

#include "engine/core/object.h"

namespace App::Vis {

using namespace Engine;

namespace {

// As high as asked for, standing on `foot`.
void Show(const Ref<SpriteRenderer>& part, Ref<const Sprite> sprite, float height, float foot) {
  part->Sprite = sprite;
  if (!sprite) return;
  part->Size = Vector2(sprite->Area.width / sprite->Area.height, 1) * height;
  part->Owner()->SetLocalY(foot + (sprite->Pivot.y * height));
}

}  // namespace

void Figure::Dress() {
  bool isHead = Body.a > 0;
  if (build) build->SetLocalScale(Size);
  if (bust) Show(bust, isHead ? BodyShape : Picture, isHead ? 0.55f : 1.15f, 0);
  if (bust) bust->Color = isHead ? Body : Color();
  if (head) head->Sprite = nullptr;
  if (head && isHead) Show(head, Picture, 0.85f, 0.33f);
  if (hips) {
    hips->Owner()->SetActive(HasLegs);
    hips->Color = isHead ? Body * Color{0.8f, 0.8f, 0.8f, 1} : Trousers;
  }
  float side = -1;
  for (const Ref<Object>& leg : legs) {
    leg->SetActive(HasLegs);
    leg->SetLocalX(side * 0.17f * Width);
    side = 1;
    // The leg behind stands in the shade of the other.
    float light = leg == legs.front() ? 0.82f : 1;
    Color shade{light, light, light, 1};
    for (const Ref<SpriteRenderer>& part : leg->GetAllBelow<SpriteRenderer>(Look::AtAll)) {
      part->Color = (part->Owner()->Name == "Shoe" ? Shoes : Trousers) * shade;
    }
  }
  if (hand) hand->Owner()->SetActive(static_cast<bool>(Weapon));
  if (hand) hand->Color = Skin;
  // Its lower end, with a quarter of it below the hand.
  float length = Weapon ? Weapon->Area.height / 130 : 0;
  if (held) Show(held, Weapon, length, -0.25f * length);
}

}  // namespace App::Vis
