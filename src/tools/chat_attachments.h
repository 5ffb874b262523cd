#pragma once

#include <string>

// Creates the JSON attachments for chat messages about a build. Each message has a single coloured attachment.
namespace App::SlackBotMessageBuilder {

std::string CreateBuildStartedMessage(const std::string& logUrl, const std::string& pretext);
std::string CreateBuildFinishMessage(const std::string& playerUrl, const std::string& abUrl,
                                     const std::string& pretext);
std::string CreateBuildFailedMessage(const std::string& logPath, const std::string& pretext,
                                     const std::string& filteredLogPath);

}  // namespace App::SlackBotMessageBuilder
