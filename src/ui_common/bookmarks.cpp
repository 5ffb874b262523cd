/*
 * Connects pages with their tab buttons and keeps one page open at a time. BindTabs gives each
 * page its button and click handler, Bookmarks::Init opens the first page, and Bookmarks::Show
 * later swaps the open page for another one.
 */
#include "ui_common/bookmarks.h"

namespace App::Ui {

// A button or image that is already set takes precedence; the tab and its children "On" and "Off"
// only fill the gaps.
void BookmarkPageController::BindTab(const Ref<Engine::Object>& tab) {
  if (!BookmarkButton && tab) BookmarkButton = tab->Get<Lib::Ui::Comp::CButton>();
  if (!BookmarkButton)
    throw Error("The page " + Owner()->Path() + " has no tab: set its BookmarkButton, or add a button to \"Tabs\".");
  if (!ImgActive) ImgActive = BookmarkButton->Find("On");
  if (!ImgInactive) ImgInactive = BookmarkButton->Find("Off");
}

void BookmarkPageController::Show(bool isOpen) {
  // Without an image for the inactive state, the tab shows its state by darkening all images of
  // the button instead.
  if (ImgInactive) {
    if (ImgActive) ImgActive->SetActive(isOpen);
    ImgInactive->SetActive(!isOpen);
  } else {
    constexpr Color darkened{0.3f, 0.3f, 0.3f, 1};
    for (const auto& image : BookmarkButton->Owner()->FindAllInChildren<Engine::Image>(Engine::Include::Inactive))
      image->Color = isOpen ? Color() : darkened;
  }
  Owner()->SetActive(isOpen);
}

void BookmarkPageController::SetBookmarkTitle(const std::string& title) {
  for (const auto& label : BookmarkButton->Owner()->FindAllInChildren<Engine::Label>(Engine::Include::Inactive))
    label->SetText(title);
}

void BookmarkPageController::Init(int index) {
  BookmarkIndex = index;
  Show(index == 0);
}

void Bookmarks::Init(const Pages& pages) {
  actualPage = 0;
  for (size_t i = 0; i < pages.size(); i++) pages[i]->Init(int(i));
}

bool Bookmarks::Show(const Pages& pages, int index) {
  // If there are no pages, every index is rejected here, so `pages` isn't accessed below. With
  // three pages and page 0 open, only 1 and 2 are accepted.
  if (index == actualPage || index < 0 || index >= int(pages.size())) return false;
  pages[size_t(actualPage)]->Show(false);
  pages[size_t(index)]->Show(true);
  actualPage = index;
  return true;
}

template <class Screen>
static void BindTabs(Screen* screen) {
  Ref<Engine::Object> tabs = screen->Find("Tabs");
  for (size_t i = 0; i < screen->Pages.size(); i++) {
    screen->Pages[i]->BindTab(tabs ? tabs->Child(int(i)) : nullptr);
    // The handler runs after the loop has ended, so it needs its own copy of `i`.
    screen->Pages[i]->BookmarkButton->Clicked.Add(screen, [=] { screen->BookmarkClick(int(i)); });
  }
}

void BookmarkController::Created() {
  BindTabs(this);
  // Has to follow BindTabs, because showing or hiding a page also updates its tab, which BindTab
  // sets.
  bookmarks.Init(Pages);
}

void WindowBookmarkController::Created() {
  WindowController::Created();
  BindTabs(this);
}

}  // namespace App::Ui
