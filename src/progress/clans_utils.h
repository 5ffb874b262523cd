#pragma once

namespace App {

namespace Usr {
class User;
}

namespace Ui {

bool IsClanUnlocked(const Usr::User& player);  // Always true for members of a clan.

}  // namespace Ui

}  // namespace App
