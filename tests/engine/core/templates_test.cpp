/*
 * Checks how JSON templates become objects: binding of fields, inheritance, widgets with short
 * keys, references between templates, and the reporting of mistakes. The fixture registers the
 * component classes and adds a label widget and a gauge template, on which most of the tests
 * build. Each test adds its own files, loads them by path and looks at the resulting objects.
 * Mistakes in a file gather in Templates.Problems, while a file that can't be used at all throws
 * an Error.
 */
#include "engine/core/template_requirements.h"
#include "world_test.h"

namespace {

using namespace Engine;

struct Label : Component {
  std::string Text;
  float Size = 20;
  FIELDS(Text, Size)
};

struct Gauge : Component {
  // Title has to be bound, or loading reports it as missing. The plain references below may stay
  // null.
  RequiredRef<Label> Title;
  Ref<Object> Needle;
  std::vector<Ref<Label>> Marks;
  Ref<Label> Own;
  Ref<Object> Partner;
  int Level = 1;
  FIELDS(Title, Needle, Marks, Own, Partner, Level)
};

// Registered under the name "Clock", so files use that key and not the name of the struct.
struct TowerClock : Gauge {
  bool HasChime = false;
  FIELDS_WITH_BASE(Gauge, HasChime)
};

struct Door : Component {
  Ref<Engine::Animator> Animator;
  FIELDS(Animator)
  void DeclareRequirements(TemplateRequirements& needs) const override {
    // A second child with this name anywhere below is reported as well.
    needs.Child("Handle");
    // Asks that the clip behind "Open" has the event "OnEvent" with "Opened".
    needs.Trigger(Animator, "Open", "OnEvent", "Opened");
  }
};

struct TemplatesTest : WorldTest {
  TemplatesTest() {
    world.Classes.Add<Label, Gauge, Door>();
    world.Classes.Add<TowerClock>("Clock");
    // Maps short keys to fields: {"label": "Speed", "size": 30} makes an object whose Label has
    // the Text "Speed" and the Size 30.
    world.Assets.AddText("Widgets/label.json",
                         R"({"takes": {"text": "Label.Text", "size": "Label.Size"}, "Label": {}})");
    // Title, Needle and Marks are not mentioned under "Gauge", so they bind to the children of the
    // same name. "." means the object itself, and "/Back" starts at the root of the template.
    world.Assets.AddText("Prefabs/Gauge.json", R"({
      "Gauge": {"Level": 3, "Own": ".", "Partner": "/Back"}, "Label": {"Text": "own"},
      "children": [
        {"name": "Back", "at": [1, 2], "children": [{"label": "Speed", "name": "Title", "size": 30}]},
        {"name": "Needle", "turn": 90, "active": false},
        {"name": "Marks", "children": {"One": {"label": "1"}, "Two": {"label": "2"}, "Gap": {}}},
      ]})");
  }
  std::string Problems() {
    std::string all;
    // Takes the list and leaves it empty, so each call returns the problems since the last one.
    for (const std::string& problem : std::exchange(world.Templates.Problems, {})) all += problem + "\n";
    return all;
  }
};

}  // namespace

TEST_F(TemplatesTest, BindsFieldsByName) {
  Ref<Object> made = Instantiate(world.Templates.Load("Prefabs/Gauge"));
  EXPECT_EQ(Problems(), "");
  EXPECT_EQ(made->Name, "Gauge");
  Ref<Gauge> gauge = made->Get<Gauge>();
  EXPECT_EQ(gauge->Level, 3);
  EXPECT_EQ(gauge->Title->Text, "Speed");
  EXPECT_EQ(gauge->Title->Size, 30);
  EXPECT_EQ(gauge->Title->Owner()->Position(), Vector3(1, 2));
  EXPECT_EQ(gauge->Needle->LocalRotation(), 90);
  EXPECT_FALSE(gauge->Needle->IsActive());
  // The list is filled from the children of the object "Marks". Gap has no Label and is left out,
  // which makes two.
  ASSERT_EQ(gauge->Marks.size(), 2u);
  EXPECT_EQ(gauge->Marks[1]->Text, "2");
  EXPECT_EQ(gauge->Own->Text, "own");
  EXPECT_EQ(gauge->Partner, made->Find("Back"));  // The child of the copy, not of the template.
  Instantiate(made)->SetActive(false);
  // The copy of a copy counts for the same template, even while it is inactive. The template
  // itself is not counted.
  EXPECT_EQ(world.Templates.LiveCopies(), (std::map<std::string, int>{{"Prefabs/Gauge", 2}}));
}

TEST_F(TemplatesTest, InheritsFromOtherTemplates) {
  // A key with a slash reaches a deeper child, null removes an inherited child, and an unknown
  // name adds a new one.
  world.Assets.AddText("Prefabs/Small.json", R"({"is": "Prefabs/Gauge", "Gauge": {"Level": 5},
    "children": {"Back/Title": {"text": "Height"}, "Needle": null, "Extra": {"label": "new"}}})");
  Ref<Object> small = world.Templates.Load("Prefabs/Small");
  EXPECT_EQ(Problems(), "");
  EXPECT_EQ(small->Name, "Small");
  EXPECT_EQ(small->Get<Gauge>()->Level, 5);
  EXPECT_EQ(small->Get<Gauge>()->Title->Text, "Height");
  EXPECT_EQ(small->Get<Gauge>()->Title->Size, 30);
  EXPECT_FALSE(small->Find("Needle"));
  EXPECT_EQ(small->Find("Extra")->Get<Label>()->Text, "new");
  // The changes must stay in the derived template and not reach the one it is based on.
  EXPECT_EQ(world.Templates.Load("Prefabs/Gauge")->Get<Gauge>()->Title->Text, "Speed");
}

TEST_F(TemplatesTest, DerivedComponentReplacesInheritedBase) {
  world.Assets.AddText("Widgets/clock.json",
                       R"({"is": "Prefabs/Gauge", "takes": {"level": "Gauge.Level", "children": "Marks/children"}})");
  world.Assets.AddText("Prefabs/Hall.json", R"({"children": [
    {"clock": 7, "name": "Wall", "Clock": {"HasChime": true}, "children": [{"label": "Extra"}]},
    {"clock": 8, "name": "Tower", "Clock": {"Level": 9}, "Gauge": {"Needle": "Back"}}]})");
  Ref<Object> hall = world.Templates.Load("Prefabs/Hall");
  EXPECT_EQ(Problems(), "");
  Ref<Object> wall = hall->Find("Wall"), tower = hall->Find("Tower");
  // The inherited Gauge is replaced by the Clock and not joined by it. GetAll also finds derived
  // classes, so a leftover Gauge would make this 2.
  EXPECT_EQ(wall->GetAll<Gauge>().size(), 1u);
  EXPECT_TRUE(wall->Get<TowerClock>()->HasChime);
  EXPECT_EQ(wall->Get<TowerClock>()->Level, 7);
  EXPECT_EQ(wall->Get<TowerClock>()->Partner, wall->Find("Back"));
  // The widget sends "children" to Marks, so Extra joins One, Two and Gap.
  EXPECT_EQ(wall->Find("Marks")->ChildCount(), 4);
  EXPECT_EQ(tower->GetAll<Gauge>().size(), 1u);
  // The key "Gauge" still works after the replacement and sets the field on the derived component.
  EXPECT_EQ(tower->Get<TowerClock>()->Needle, tower->Find("Back"));
}

TEST_F(TemplatesTest, ChildrenCanShareNames) {
  world.Assets.AddText("Prefabs/Stars.json",
                       R"({"children": [{"label": "1", "name": "Star"}, {"label": "2", "name": "Star"}]})");
  world.Assets.AddText(
      "Prefabs/More.json",
      R"({"is": "Prefabs/Stars", "children": [{"name": "Star", "size": 5}, {"name": "Star", "text": "b"}, {"label": "3", "name": "Star"}]})");
  std::string texts;
  for (const Ref<Label>& label : world.Templates.Load("Prefabs/More")->FindAllInChildren<Label>())
    texts += label->Text + std::to_string(int(label->Size)) + " ";
  // Equal names are matched in order: the first Star gets the size 5, the second the text "b". The
  // third has no partner, so it is added with the default size of 20, giving "3" and "20".
  EXPECT_EQ(texts, "15 b20 320 ");
  EXPECT_EQ(Problems(), "");
}

TEST_F(TemplatesTest, SupportsCircularReferences) {
  world.Assets.AddText("Prefabs/Hen.json",
                       R"({"Gauge": {"Title": "Prefabs/Egg", "Partner": "Prefabs/Egg"}, "Label": {}})");
  world.Assets.AddText("Prefabs/Egg.json", R"({"Gauge": {"Title": "Prefabs/Hen"}, "Label": {"Text": "egg"}})");
  Ref<Object> hen = world.Templates.Load("Prefabs/Hen");
  EXPECT_EQ(Problems(), "");
  EXPECT_EQ(hen->Get<Gauge>()->Title->Text, "egg");
  // A reference to another template is not copied along. The copy points to the same Egg that Load
  // returns.
  EXPECT_EQ(Instantiate(hen)->Get<Gauge>()->Partner, world.Templates.Load("Prefabs/Egg"));
}

TEST_F(TemplatesTest, ReportsErrorsInFiles) {
  world.Assets.AddText("Prefabs/Bad.json",
                       R"({"Gauge": {"Needle": "Nowhere", "Levle": 2, "Level": "x"}, "Gouge": {}, "layer": "Sky"})");
  // Mistakes in single fields are reported, but the template is still usable.
  EXPECT_TRUE(world.Templates.Load("Prefabs/Bad"));
  std::string problems = Problems();
  for (const char* part :
       {"Prefabs/Bad: /Bad: Gauge.Needle: there is no object at \"Nowhere\"", "Gauge.Levle: there is no such field",
        "Gauge.Level: ", "no component class \"Gouge\"", "render layer \"Sky\"", "Gauge.Title is missing"}) {
    EXPECT_NE(problems.find(part), std::string::npos) << part << "\n" << problems;
  }
  for (const char* odd :
       {R"({"children": 5})", R"({"children": [3]})", R"({"children": [{"name": 3, "children": {"a": "b"}}]})",
        R"({"at": "x"})", R"({"is": {}})", R"({"Label": 5})", R"({"Label": [1, {}]})", R"({"": 1})",
        R"({"takes": 3, "label": []})", R"({"scale": [1]})", R"({"takes": {"a": "b"}, "a": 1})", R"([])",
        R"({"Label": {"Text": {}}})", R"({"label": {"x": 1}})"}) {
    world.Assets.AddText("Prefabs/Odd.json", odd);
    bool isRefused = false;
    try {
      // Load hands out the same template again for the same path, so each text under this path
      // needs a fresh loader.
      Engine::Templates fresh;
      fresh.Load("Prefabs/Odd");
      isRefused = !fresh.Problems.empty();
    } catch (Error&) {
      // Either a reported problem or an Error counts as refusal. What must not happen is a crash
      // or silent acceptance.
      isRefused = true;
    }
    EXPECT_TRUE(isRefused) << odd;
  }
  world.Assets.AddText("Prefabs/Broken.json", "{\n  \"name\": ,}");
  EXPECT_THROW(world.Templates.Load("Prefabs/Broken"), Error);
  world.Assets.AddText("Prefabs/Loop.json", R"({"is": "Prefabs/Loop"})");
  // A template based on itself has to be detected, or loading would recurse without end.
  EXPECT_THROW(world.Templates.Load("Prefabs/Loop"), Error);
  EXPECT_FALSE(world.Templates.Load("Prefabs/../Gauge"));
}

TEST_F(TemplatesTest, ChecksComponentRequirements) {
  world.Assets.AddText("Animations/Door.json",
                       R"({"clips": {"Shut": {}, "Open": {"length": 1, "events": [["end", "OnEvent", "Opened"]]}}})");
  world.Assets.AddText("Prefabs/Door.json",
                       R"({"Door": {}, "Animator": {"Animation": "Animations/Door"}, "children": {"Handle": {}}})");
  EXPECT_TRUE(world.Templates.CheckAll().empty()) << Problems();
  world.Assets.AddText(
      "Animations/Stuck.json",
      R"({"is": "Animations/Door", "clips": {"Open": {"events": []}}, "states": {"Shut": {"on": {"Open": ""}}}})");
  world.Assets.AddText("Prefabs/Stuck.json", R"({"is": "Prefabs/Door", "Animator": {"Animation": "Animations/Stuck"},
    "children": {"More": {"children": {"Handle": {}}}}})");
  // The three problems are a second Handle below More, a transition from Shut whose target is
  // empty, and the clip Open, whose inherited events were replaced by an empty list.
  EXPECT_EQ(world.Templates.CheckAll().size(), 3u);
  std::string problems = Problems();
  for (const char* part : {"2 children \"Handle\"", "from Shut to no clip", "without the event OnEvent Opened"}) {
    EXPECT_NE(problems.find(part), std::string::npos) << part << "\n" << problems;
  }
}
