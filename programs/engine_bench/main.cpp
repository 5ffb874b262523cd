// How fast objects come to life and how little a frame costs, apart from drawing:
//
//   engine_bench
//
// The team editor copies 110 cards of 40 objects when it opens; a battle has 2,000 objects with 60 moving figures.

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <new>

#include "base/color.h"
#include "engine/core/register.h"
#include "engine/core/world.h"

namespace {

size_t allocations = 0;

using namespace Engine;

// Stand-ins with as many fields as the real ones have.
struct Picture : Component {
  std::string Sprite = "Sprites/Cards/Frame";
  ::Color Color;
  Vector2 AnchorMin, AnchorMax, Pivot, Size;
  float Fill = 1;
  int Order = 0;
  bool IsTouchable = true, KeepsAspect = false;
  void Enabled() override { shown++; }
  void Disabled() override { shown--; }
  void OnStep() {}
  static inline int shown = 0;
  CALLABLE(OnStep)
  FIELDS(Sprite, Color, AnchorMin, AnchorMax, Pivot, Size, Fill, Order, IsTouchable, KeepsAspect)
};
struct Label : Component {
  std::string Text = "A label of usual length";
  std::string Font = "Fonts/Title";
  ::Color Color;
  float Size = 20;
  int Alignment = 4;
  FIELDS(Text, Font, Color, Size, Alignment)
};
struct Card : Component {
  Ref<Picture> Icon, Frame1;
  Ref<Label> Title;
  std::vector<Ref<Picture>> Stars;
  void Created() override { Title->Text = "New"; }
  void Frame() override { frames++; }
  static inline int64_t frames = 0;
  FIELDS(Icon, Frame1, Title, Stars)
};

template <class Work>
double Milliseconds(const Work& work) {
  auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

std::string CardText() {
  std::string text = R"({"Card": {}, "Picture": {}, "children": {"Title": {"Label": {}}, "Icon": {"Picture": {}}, "Frame1": {"Picture": {}}, "Stars": {"children": [)";
  for (int i = 0; i < 6; i++) text += R"({"name": "Star", "Picture": {}},)";
  text += "]}";
  for (int i = 0; i < 10; i++) {
    text += R"(, "Row)" + std::to_string(i) + R"(": {"Picture": {}, "active": )" + (i % 3 ? "true" : "false") +
            R"(, "children": {"Name": {"Label": {}, "at": [3, 4]}, "Value": {"Picture": {}}}})";
  }
  return text + "}}";
}

const char* figure = R"({
  "clips": {"Walk": {"loop": true, "length": 0.5, "Body.y": [[0, 0], [0.25, 0.1], [0.5, 0]], "Body.turn": [[0, -4], [0.25, 4], [0.5, -4]],
    "Head.turn": [[0, 3], [0.25, -3], [0.5, 3]], "LegLeft.turn": [[0, 20], [0.25, -20], [0.5, 20]], "LegRight.turn": [[0, -20], [0.25, 20], [0.5, -20]],
    "Body.scaleY": [[0, 1], [0.25, 0.95], [0.5, 1]], "Shadow.scale": [[0, 1], [0.25, 0.9], [0.5, 1]], "events": [[0.25, "OnStep"]]}}})";

}  // namespace

void* operator new(size_t size) {
  allocations++;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

int main() {
  World world;
  RegisterCore(world.Classes);
  world.Classes.Add<Picture>("Picture");
  world.Classes.Add<Label>("Label");
  world.Classes.Add<Card>("Card");
  world.Assets.AddText("Prefabs/Card.json", CardText());
  world.Assets.AddText("Animations/Figure.json", figure);
  world.Assets.AddText("Prefabs/Figure.json", R"({"Animator": {"Animation": "Animations/Figure"}, "Picture": {}, "children": {
    "Shadow": {"Picture": {}}, "Body": {"Picture": {}, "children": {"Head": {"Picture": {}}, "Hand": {"Picture": {}}}},
    "LegLeft": {"Picture": {}}, "LegRight": {"Picture": {}}}})");

  Ref<Object> card = world.Templates.Load("Prefabs/Card");
  int objects = 0;
  auto count = [&](auto& self, const Object& object) -> void {
    objects++;
    for (const Ref<Object>& child : object.Children()) self(self, *child);
  };
  count(count, *card);
  for (const char* round : {"the first time", "again", "again"}) {
    Ref<Object> list = Object::New("List");
    double copying = Milliseconds([&] { for (int i = 0; i < 110; i++) Instantiate(card, list); });
    double destroying = Milliseconds([&] { list->Destroy(); world.RunFrame(0.03); });
    std::printf("110 copies of %d objects: %.2f ms, their end: %.2f ms (%s)\n", objects, copying, destroying, round);
  }

  for (int i = 0; i < 60; i++) Instantiate(world.Templates.Load("Prefabs/Figure"));
  for (int i = 0; i < 38; i++) Instantiate(card);
  for (int i = 0; i < 10; i++) world.RunFrame(0.03);
  size_t before = allocations;
  constexpr int frames = 1000;
  double time = Milliseconds([&] { for (int i = 0; i < frames; i++) world.RunFrame(0.03); });
  std::printf("a frame of %d objects, 60 figures moving: %.3f ms, %.2f allocations\n", 60 * 7 + 38 * objects, time / frames,
              static_cast<double>(allocations - before) / frames);
}
