#pragma once

#include <algorithm>
#include <vector>

namespace Lib::Ui {

// Lists all existing objects of a class, such as buttons or texts, in the order of their creation and including hidden
// ones. This saves searching the whole screen for them.
template <class T>
class InstanceTracker {
public:
  static const std::vector<T*>& All() { return all; }

protected:
  void RegisterInstance() { all.push_back(static_cast<T*>(this)); }      // Call this when the object is created.
  void UnregisterInstance() { std::erase(all, static_cast<T*>(this)); }  // Call this when the object is destroyed.

private:
  static inline std::vector<T*> all;
};

}  // namespace Lib::Ui
