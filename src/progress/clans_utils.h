#pragma once

namespace App {

namespace Usr {
class User;
}

namespace Ui {

bool IsClanUnlocked(const Usr::User& player);  // Always true for clan members.

}  // namespace Ui

}  // namespace App
