#pragma once

#include <string>

#include "base/fields.h"
#include "engine/canvas/debug_gui.h"
#include "engine/canvas/label.h"
#include "engine/core/component.h"

// Determines how many characters fit into a label, for the game's translators.
class TextSizeChecker final : public Engine::Component {
public:
  enum class FillTextType { LoremIpsum, XXXX };
  struct MaxCharCountInfo {
    std::string TextFieldPath;
    std::string TextId;  // The label's text key, or empty if it has none.
    int MaxChars = 0;
    FIELDS(TextFieldPath, TextId, MaxChars)
  };

  std::string OriginalText;
  bool ShowTextFieldName = false;

  void Check(FillTextType fillType);  // Fills the label with as much text as will fit.
  void RevertText();
  int MaxCharactersCount() const { return maxCharactersCount; }

  // CheckAllTexts checks all active labels. The other functions only affect active labels that have been checked
  // before.
  static void CheckAllTexts(FillTextType fillType);
  static void RevertTexts();
  static void ShowTextFieldNames();
  // Updates the entries that the file already contains, and adds new ones.
  static void ExportMaxCharactersForVisibleLabels(const std::string& filename);

  static std::string LoremIpsum(int minWords, int maxWords, int minSentences, int maxSentences, int numLines);
  static std::string LongXXX() { return std::string(85, 'x'); }

  void Created() override;

private:
  void OnGui(Engine::DebugGui& gui);

  Ref<Engine::Label> textField;
  int maxCharactersCount = -1;  // -1 if unknown, or if the whole filler text fits.
};
