#pragma once

namespace Engine {

// Every letter is drawn once for each size, and place between pixels, in which somebody sees it. Who plays for hours
// sees too many to keep them all.
class Letters {
public:
  static bool AreTooMany();
  static void Forget();  // All of them. Whoever shows a text has to build it anew.
};

}  // namespace Engine
