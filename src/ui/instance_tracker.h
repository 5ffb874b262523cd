#pragma once

#include <algorithm>
#include <vector>

namespace Lib::Ui {

// All living ones of a kind, hidden ones too, in the order of their creation: buttons, texts. Whoever has to walk them
// need not search the screen.
template <class T>
class InstanceTracker {
public:
  static const std::vector<T*>& All() { return all; }

protected:
  void RegisterInstance() { all.push_back(static_cast<T*>(this)); }      // When it is created...
  void UnregisterInstance() { std::erase(all, static_cast<T*>(this)); }  // ... and destroyed.

private:
  static inline std::vector<T*> all;
};

}  // namespace Lib::Ui
