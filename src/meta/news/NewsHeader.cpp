#include "meta/news/NewsHeader.h"
#include "model/account/News.h"

FIELDS(NewsHeader, _title, _selected, _button)

void NewsHeader::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnTapped.Invoke(this); });
}

void NewsHeader::Init(Shared<::News> news) {
    _news = std::move(news);
    _title->SetText(_news->Header);
    SetSelected(false);
}
