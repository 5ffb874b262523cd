#pragma once

namespace App {

namespace Usr {
class User;
}

namespace Ui {

bool IsClanUnlocked(const Usr::User& player);  // Who is in a clan has never lost them.

}  // namespace Ui

}  // namespace App
