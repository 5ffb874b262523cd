#pragma once

#include <string>
#include <vector>

#include "engine/canvas/label.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// A page of a screen, and the tab that opens it.
class BookmarkPageController : public Engine::Component {
public:
  Ref<Lib::Ui::Comp::CButton> BookmarkButton;  // The tab. By default, the child of "Tabs" with the page's index.
  Ref<Engine::Object> ImgActive;               // Visible while the page is open. By default, the tab's child "On".
  // Visible while the page is closed. By default, the tab's child "Off". If there is none, the tab's images are
  // darkened instead.
  Ref<Engine::Object> ImgInactive;
  FIELDS(BookmarkButton, ImgActive, ImgInactive)

  int BookmarkIndex = 0;

  void BindTab(const Ref<Engine::Object>& tab);  // Sets the defaults of BookmarkButton, ImgActive and ImgInactive.
  virtual void Init(int index);
  virtual void Show(bool isOpen);
  void SetBookmarkTitle(const std::string& title);
};

// A group of pages, only one of which is visible at a time. Initially, that's the first one.
class Bookmarks {
public:
  using Pages = std::vector<Ref<BookmarkPageController>>;
  void Init(const Pages& pages);
  bool Show(const Pages& pages, int index);  // Returns false if the page is already open or doesn't exist.

private:
  int actualPage = 0;
};

// A part of a screen with pages, such as a clan's members and its chat. The objects "Pages" and "Tabs" inside it
// contain the pages and their tabs in the same order.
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

// A window with pages. Always opens on the first page.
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
