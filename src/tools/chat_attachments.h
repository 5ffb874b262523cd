#pragma once

#include <string>

// What a build tells the developers' chat, beside its message: a list with one coloured attachment, as JSON.
namespace App::SlackBotMessageBuilder {

std::string CreateBuildStartedMessage(const std::string& logUrl, const std::string& pretext);
std::string CreateBuildFinishMessage(const std::string& playerUrl, const std::string& abUrl,
                                     const std::string& pretext);
std::string CreateBuildFailedMessage(const std::string& logPath, const std::string& pretext,
                                     const std::string& filteredLogPath);

}  // namespace App::SlackBotMessageBuilder
