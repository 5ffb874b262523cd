#pragma once

#include <string>
#include <vector>

#include "engine/canvas/label.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// A page and the tab that leads to it.
class BookmarkPageController : public Engine::Component {
public:
  Ref<Lib::Ui::Comp::CButton> BookmarkButton;  // Else the one at the page's place below "Tabs".
  Ref<Engine::Object> ImgActive;               // The tab's look while its page is seen: its child "On"...
  Ref<Engine::Object> ImgInactive;             // ... and else: "Off". Without these the tab's pictures get darker.
  FIELDS(BookmarkButton, ImgActive, ImgInactive)

  int BookmarkIndex = 0;

  void BindTab(const Ref<Engine::Object>& tab);  // What the template doesn't say.
  virtual void Init(int index);
  virtual void Show(bool state);
  void SetBookmarkTitle(const std::string& title);
};

// Pages that lie behind each other, of which one is seen. At first that is the first one.
class Bookmarks {
public:
  using Pages = std::vector<Ref<BookmarkPageController>>;
  void Init(const Pages& pages);
  bool Show(const Pages& pages, int index);  // False when it is seen already, or isn't there.

private:
  int actualPage = 0;
};

// Part of a screen with pages: the clan's members and its chat. Its children "Pages" and "Tabs" hold them in the same
// order.
class BookmarkController : public Engine::Component {
public:
  Bookmarks::Pages Pages;
  FIELDS(Pages)

  virtual void BookmarkClick(int index) { ShowPage(index); }
  bool ShowPage(int index) { return bookmarks.Show(Pages, index); }

  void Created() override;

private:
  Bookmarks bookmarks;
};

// A window with pages. It always opens at the first one.
class WindowBookmarkController : public Lib::Ui::WindowController {
public:
  Bookmarks::Pages Pages;
  FIELDS_WITH_BASE(WindowController, Pages)

  virtual void BookmarkClick(int index) { ShowPage(index); }
  bool ShowPage(int index) { return bookmarks.Show(Pages, index); }

  void Created() override;
  void Init() override { bookmarks.Init(Pages); }
  void Init(const std::any&) override { bookmarks.Init(Pages); }

private:
  Bookmarks bookmarks;
};

}  // namespace App::Ui
