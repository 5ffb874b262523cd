/*
 * Fills labels of different widths with sample text, and checks the character counts that are
 * measured, exported and then undone.
 */
#include "tools/text_size_checker.h"

#include <filesystem>

#include "../ui_common/ui_common_test.h"
#include "base/files.h"
#include "tools/register.h"

using Fill = TextSizeChecker::FillTextType;

TEST_F(UiCommonTest, LabelsReportHowManyCharactersFit) {
  App::RegisterTools(world);
  auto check = [&](const std::string& name, int width) {
    auto checker = Make(R"({"name": ")" + name + R"(", "label": "Hi", "size": [)" + std::to_string(width) + ", 60]}")
                       ->Add<TextSizeChecker>();
    checker->Check(Fill::XXXX);
    return checker;
  };
  // Nothing fits into the narrow label, so its count is 0 and its text empty. The whole sample
  // fits into the wide one, which gives -1 because no limit was found.
  auto narrow = check("Narrow", 5), usual = check("Usual", 200), wide = check("Wide", 9000);
  EXPECT_EQ(narrow->MaxCharactersCount(), 0);
  EXPECT_EQ(TextOf("Narrow"), "");
  EXPECT_GT(usual->MaxCharactersCount(), 3);
  EXPECT_EQ(TextOf("Usual").size(), size_t(usual->MaxCharactersCount()));
  EXPECT_EQ(wide->MaxCharactersCount(), -1);
  EXPECT_EQ(TextOf("Wide"), TextSizeChecker::LongXXX());

  std::string file = std::filesystem::temp_directory_path() / ("text_sizes_" + std::to_string(getpid()) + ".json");
  // The second export to the same file must not add the three labels again.
  for (int i = 0; i < 2; i++) TextSizeChecker::ExportMaxCharactersForVisibleLabels(file);
  EXPECT_EQ(Json::Parse(IOUtils::LoadText(file)).Size(), 3u);
  std::filesystem::remove(file);
  TextSizeChecker::RevertTexts();
  EXPECT_EQ(TextOf("Narrow"), "Hi");
}
