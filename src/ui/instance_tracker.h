#pragma once

#include <algorithm>
#include <vector>

namespace Lib::Ui {

// Keeps a list of all instances of a class, such as buttons or texts, in order of creation. The list includes hidden
// instances, and saves searching the whole object tree for them.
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
