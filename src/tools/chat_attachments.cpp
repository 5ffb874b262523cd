/*
 * Builds the message text for the three outcomes of a build. Each builder fills in one attachment
 * and passes it to WriteMessage, which turns it into JSON. The colour shows the state: yellow for
 * started, green for finished, red for failed.
 */
#include "tools/chat_attachments.h"

#include "base/fields.h"

namespace App::SlackBotMessageBuilder {
namespace {

// The builders use designated initialisers, which must follow the order of these members, so
// reordering them can break the build. Members that a builder leaves out keep their defaults, such
// as the fallback text.
struct Attachment {
  std::string pretext;
  std::string fallback = "The attachement isn't supported.";
  std::string title, title_link, color, text, text_link, author_name, author_link;
  FIELDS(pretext, fallback, title, title_link, color, text, text_link, author_name, author_link)
};

// The brackets turn the single record into a JSON array with one element, so no separator is
// needed.
std::string WriteMessage(const Attachment& attachment) { return "[" + WriteRecord(attachment).WriteIndented() + "]"; }

}  // namespace

std::string CreateBuildStartedMessage(const std::string& logUrl, const std::string& pretext) {
  return WriteMessage({.pretext = pretext, .title = "Link to log", .title_link = logUrl, .color = "#ffff00"});
}

std::string CreateBuildFinishMessage(const std::string& playerUrl, const std::string&, const std::string& pretext) {
  return WriteMessage({.pretext = pretext, .title = "Link to player", .title_link = playerUrl, .color = "#00ff00"});
}

std::string CreateBuildFailedMessage(const std::string& logPath, const std::string& pretext,
                                     const std::string& filteredLogPath) {
  return WriteMessage({.pretext = pretext,
                       .title = "Link to log",
                       .title_link = logPath,
                       .color = "#ff0000",
                       .text_link = filteredLogPath});
}

}  // namespace App::SlackBotMessageBuilder
