#pragma once

#include <algorithm>
#include <vector>

namespace Lib::Ui {

// Lists all instances of a class, such as buttons or labels, in order of creation. Includes hidden instances. This is
// faster than searching the whole object tree.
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
