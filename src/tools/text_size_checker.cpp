/*
 * Measures how many characters fit into a label by lengthening a filler text one character at a
 * time until it is wider than the label's rectangle. Check keeps the result in the component,
 * OnGui draws it at the label's position, and the export merges the results into a JSON file.
 * CheckAllTexts adds a checker to labels that have none, while the other bulk functions go through
 * existing checkers, so a check has to come first. The text to revert to is the one the label had
 * when its checker was created.
 */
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

static std::vector<Ref<TextSizeChecker>> AllCheckers() { return Engine::World::Current().GetAll<TextSizeChecker>(); }

void TextSizeChecker::Created() {
  textField = Get<Engine::Label>();
  if (textField) OriginalText = textField->Text();
  Engine::DebugGui::Draw.Add<&TextSizeChecker::OnGui>(this);
}

void TextSizeChecker::Check(FillTextType fillType) {
  if (!textField) return;
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>();
  // Has to be read before the rectangle is widened below, because the text is measured against
  // this width.
  float width = rectangle->Size().x;
  Vector2 originalSize = rectangle->SizeDelta();
  rectangle->SetWidth(100'000);  // Otherwise, some styles would wrap the text.
  std::string filler = fillType == FillTextType::XXXX ? LongXXX()
                                                      : LoremIpsum(/*minWords*/ 5, /*maxWords*/ 20, /*minSentences*/ 1,
                                                                   /*maxSentences*/ 1, /*numLines*/ 1);
  constexpr size_t maxTextLength = 199;
  size_t fittingLength = 0, maxLength = std::min(filler.size(), maxTextLength);
  // For example, if 12 of the 85 letters of LongXXX fit, the pass with fittingLength 12 sets 13
  // letters, finds them too wide and stops, so the count becomes 12. If all 85 fit,
  // maxCharactersCount keeps its previous value.
  while (fittingLength < maxLength) {
    textField->SetText(filler.substr(0, fittingLength + 1));
    if (textField->PreferredSize().x > width) break;
    fittingLength++;
  }
  // If even the whole filler text fits, the label's limit is still unknown.
  if (fittingLength < maxLength) maxCharactersCount = int(fittingLength);
  // After a break, the label still contains the one character too many, so the fitting text is set
  // again.
  textField->SetText(filler.substr(0, fittingLength));
  rectangle->SetSizeDelta(originalSize);
}

void TextSizeChecker::RevertText() {
  if (textField) textField->SetText(OriginalText);
}

void TextSizeChecker::CheckAllTexts(FillTextType fillType) {
  for (const Ref<Engine::Label>& label : Engine::World::Current().GetAll<Engine::Label>())
    label->Owner()->GetOrAdd<TextSizeChecker>()->Check(fillType);
}

void TextSizeChecker::RevertTexts() {
  for (const auto& checker : AllCheckers()) checker->RevertText();
}

void TextSizeChecker::ShowTextFieldNames() {
  // Each checker flips its own flag, so one that was added between two calls shows the opposite of
  // the others.
  for (const auto& checker : AllCheckers()) checker->ShowTextFieldName = !checker->ShowTextFieldName;
}

void TextSizeChecker::ExportMaxCharactersForVisibleLabels(const std::string& filename) {
  std::vector<MaxCharCountInfo> entries;
  if (IOUtils::ExistsFile(filename)) {
    // Entries whose labels have no checker at the moment stay in the report unchanged, so results
    // from several runs can be collected in one file.
    for (const auto& [_, info] : Json::Parse(IOUtils::LoadText(filename), filename))
      ReadRecord(entries.emplace_back(), info, {});
  }
  Ref<Lib::Res::TextManager> texts = Lib::Ui::Texts();
  for (const auto& checker : AllCheckers()) {
    std::string path = checker->Owner()->Path();
    auto entry = std::ranges::find(entries, path, &MaxCharCountInfo::TextFieldPath);
    // Inserting can move the vector's elements, so the iterator is taken from insert's result.
    // Checkers with the same path share one entry, and the last one determines its values.
    if (entry == entries.end()) entry = entries.insert(entry, {.TextFieldPath = path});
    entry->TextId = texts ? texts->GetTextId(checker->OriginalText) : "";
    entry->MaxChars = checker->maxCharactersCount;
  }
  Json report = Json::List();
  for (const MaxCharCountInfo& info : entries) {
    report.Add(Json::Object({{"TextFieldPath", info.TextFieldPath},
                             {"TextId", info.TextId.empty() ? Json() : Json(info.TextId)},
                             {"MaxChars", info.MaxChars}}));
  }
  IOUtils::Save(report.WriteIndented(), filename);
}

std::string TextSizeChecker::LoremIpsum(int minWords, int maxWords, int minSentences, int maxSentences, int numLines) {
  static constexpr const char* words[] = {
      "lorem",   "ipsum", "dolor",   "sit",       "amet", "consectetuer", "adipiscing", "elit",  "sed",     "diam",
      "nonummy", "nibh",  "euismod", "tincidunt", "ut",   "laoreet",      "dolore",     "magna", "aliquam", "erat"};
  std::mt19937 random(std::random_device{}());
  // A distribution needs a range that isn't empty, so a count of zero or less yields 0 instead.
  auto randomBelow = [&](int count) { return count <= 0 ? 0 : std::uniform_int_distribution(0, count - 1)(random); };
  // Both counts are always greater than the minimum: if the minimum and maximum are both 1, there are 2 sentences.
  int sentenceCount = minSentences + randomBelow(maxSentences - minSentences) + 1;
  // With 5 and 20, randomBelow(15) yields 0 to 14, so there are 6 to 20 words. The number is drawn
  // once and applies to each sentence.
  int wordCount = minWords + randomBelow(maxWords - minWords) + 1;
  std::string text;
  for (int line = 0; line < numLines; line++) {
    for (int sentence = 0; sentence < sentenceCount; sentence++) {
      for (int word = 0; word < wordCount; word++) {
        if (word > 0) text += " ";
        text += words[randomBelow(std::size(words))];
      }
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
  // The GUI counts from the top, but the screen position from the bottom: with a height of 1080
  // and a y of 1000, the text is drawn 80 below the top.
  float distanceFromTop = float(Engine::Screen.Height) - position.y;
  gui.Label({position.x, distanceFromTop, 150, 30},
            (ShowTextFieldName ? Owner()->Name + "\n" : "") + std::to_string(maxCharactersCount),
            {.Size = 16, .Background = {0, 0, 0, 1}});
}
