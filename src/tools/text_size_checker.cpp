#include "tools/text_size_checker.h"

#include <algorithm>
#include <random>
#include <vector>

#include "base/files.h"
#include "base/json.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "ui/text_ext.h"

static std::vector<Ref<TextSizeChecker>> All() { return Engine::World::Current().GetAll<TextSizeChecker>(); }

void TextSizeChecker::Created() {
  textField = Get<Engine::Label>();
  if (textField) OriginalText = textField->Text();
  Engine::DebugGui::Draw.Add<&TextSizeChecker::OnGui>(this);
}

void TextSizeChecker::Check(FillTextType fill) {
  if (!textField) return;
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>();
  float width = rectangle->Size().x;
  Vector2 originalSize = rectangle->SizeDelta();
  rectangle->SetWidth(100'000);  // Otherwise some styles would break the line.
  std::string filler = fill == FillTextType::XXXX ? LongXXX() : LoremIpsum(5, 20, 1, 1, 1);
  constexpr size_t maxTextLength = 199;
  size_t count = 0, maxCount = std::min(filler.size(), maxTextLength);
  while (count < maxCount) {
    textField->SetText(filler.substr(0, count + 1));
    if (textField->PreferredSize().x > width) break;
    count++;
  }
  if (count < maxCount) maxCharactersCount = int(count);
  textField->SetText(filler.substr(0, count));
  rectangle->SetSizeDelta(originalSize);
}

void TextSizeChecker::RevertText() {
  if (textField) textField->SetText(OriginalText);
}

void TextSizeChecker::CheckAllTexts(FillTextType fill) {
  for (const Ref<Engine::Label>& label : Engine::World::Current().GetAll<Engine::Label>())
    label->Owner()->GetOrAdd<TextSizeChecker>()->Check(fill);
}

void TextSizeChecker::RevertTexts() {
  for (const auto& checker : All()) checker->RevertText();
}

void TextSizeChecker::ShowTextFieldNames() {
  for (const auto& checker : All()) checker->ShowTextFieldName = !checker->ShowTextFieldName;
}

void TextSizeChecker::ExportMaxCharactersForVisibleLabels(const std::string& filename) {
  std::vector<MaxCharCountInfo> entries;
  if (IOUtils::ExistsFile(filename)) {
    for (const auto& [_, entry] : Json::Parse(IOUtils::LoadText(filename), filename))
      ReadRecord(entries.emplace_back(), entry, {});
  }
  Ref<Lib::Res::TextManager> texts = Lib::Ui::Texts();
  for (const auto& checker : All()) {
    std::string path = checker->Owner()->Path();
    auto existing = std::ranges::find(entries, path, &MaxCharCountInfo::TextFieldPath);
    if (existing == entries.end()) existing = entries.insert(existing, {.TextFieldPath = path});
    existing->TextId = texts ? texts->GetTextId(checker->OriginalText) : "";
    existing->MaxChars = checker->maxCharactersCount;
  }
  Json all = Json::List();
  for (const MaxCharCountInfo& entry : entries) {
    all.Add(Json::Object({{"TextFieldPath", entry.TextFieldPath},
                          {"TextId", entry.TextId.empty() ? Json() : Json(entry.TextId)},
                          {"MaxChars", entry.MaxChars}}));
  }
  IOUtils::Save(all.WriteIndented(), filename);
}

std::string TextSizeChecker::LoremIpsum(int minWords, int maxWords, int minSentences, int maxSentences, int numLines) {
  static constexpr const char* words[] = {
      "lorem",   "ipsum", "dolor",   "sit",       "amet", "consectetuer", "adipiscing", "elit",  "sed",     "diam",
      "nonummy", "nibh",  "euismod", "tincidunt", "ut",   "laoreet",      "dolore",     "magna", "aliquam", "erat"};
  std::mt19937 random(std::random_device{}());
  auto randomBelow = [&](int count) { return count <= 0 ? 0 : std::uniform_int_distribution(0, count - 1)(random); };
  int sentenceCount = minSentences + randomBelow(maxSentences - minSentences) + 1,
      wordCount = minWords + randomBelow(maxWords - minWords) + 1;
  std::string text;
  for (int line = 0; line < numLines; line++) {
    for (int sentence = 0; sentence < sentenceCount; sentence++) {
      for (int word = 0; word < wordCount; word++) text += std::string(word ? " " : "") + words[randomBelow(20)];
      text += ". ";
    }
    text += "\n";
  }
  return text;
}

void TextSizeChecker::OnGui(Engine::DebugGui& gui) {
  Ref<Engine::Canvas> canvas = IsEnabledInScene() ? Owner()->FindInParents<Engine::Canvas>() : nullptr;
  Ref<Engine::Camera> camera = canvas ? canvas->ViewCamera() : nullptr;
  if (!camera) return;
  Vector2 position = camera->ToScreen(Owner()->Position());
  gui.Label({position.x, float(Engine::Screen.Height) - position.y, 150, 30},
            (ShowTextFieldName ? Owner()->Name + "\n" : "") + std::to_string(maxCharactersCount),
            {.Size = 16, .Background = {0, 0, 0, 1}});
}
