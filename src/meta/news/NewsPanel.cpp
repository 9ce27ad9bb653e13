#include "meta/news/NewsPanel.h"
#include "account/AccountManager.h"
#include "engine/canvas/WebPicture.h"
#include "engine/render/Gl.h"
#include "meta/news/NewsHeader.h"
#include "model/account/News.h"

FIELDS(NewsPanel, _closeButtons, _header, _message, _image, _loading, _nextButton, _backButton, _activeNewsContent, _newsPrefab,
       _noNewsText)

void NewsPanel::Init() {
    Panel::Init();
    _nextButton->OnClick.AddListener(this, &NewsPanel::OnNextButton);
    _backButton->OnClick.AddListener(this, &NewsPanel::OnBackButton);
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, [this] { Close(false); });
}

void NewsPanel::Init(const News* news) {
    UpdateVisuals();
    NewsHeader* row = news ? GetNewsForData(*news) : nullptr;
    SelectNews(row || _newsList.empty() ? row : _newsList.front().Get());
}

void NewsPanel::UpdateVisuals() {
    _newsList.clear();
    _activeNewsContent->DestroyChildren();
    for (const Shared<News>& news : _accountManager->CurrentNews()) {
        const Ref<NewsHeader> row = _newsPrefab.Instantiate(_activeNewsContent.Get());
        row->Init(news);
        row->OnTapped.AddListener(this, &NewsPanel::SelectNews);
        _newsList.push_back(row);
    }
}

NewsHeader* NewsPanel::GetNewsForData(const News& news) const {
    auto row = std::ranges::find(_newsList, news.Id, [](const Ref<NewsHeader>& row) { return row->News()->Id; });
    return row == _newsList.end() ? nullptr : row->Get();
}

void NewsPanel::SelectNews(NewsHeader* header) {
    for (const Ref<NewsHeader>& row : _newsList)
        row->SetSelected(row.Get() == header);
    const Shared<News> news = header ? header->News() : std::make_shared<News>();
    if (!_selectedNews || _selectedNews->Id != news->Id)
        _messageIndex = 0;
    _selectedNews = news;

    const auto pages = news->Messages.value_or(std::vector<std::string>()),
               pictures = news->ImageAssets.value_or(std::vector<std::string>());
    _messageIndex = std::clamp(_messageIndex, 0, std::max(int(pages.size()) - 1, 0));
    const size_t page = size_t(_messageIndex);
    _noNewsText->SetActive(!header);
    _header->SetText(news->Header);
    _message->SetText(page < pages.size() ? pages[page] : "");
    ShowPicture(page < pictures.size() ? pictures[page] : "");
    _nextButton->SetActive(page + 1 < pages.size());
    _backButton->SetActive(page > 0);
    if (header)
        _accountManager->MarkNewsAsViewed(*news);
}

void NewsPanel::TurnPage(int step) {
    _messageIndex += step;
    Init(_selectedNews.get());
}

void NewsPanel::ShowPicture(const std::string& url) {
    _picturesShown++;
    _image->SetActive(false);
    _image->Owner().Parent()->SetActive(!url.empty());
    _loading->SetActive(!url.empty());
    if (!url.empty())
        Start(UpdateTextureFromUrl(url));
}

/// Without a picture the sign that it is awaited stays.
Task<> NewsPanel::UpdateTextureFromUrl(std::string url) {
    const int shown = _picturesShown;
    const std::shared_ptr<GlTexture> texture = co_await WebPicture::Fetch(std::move(url));
    if (!texture || shown != _picturesShown)
        co_return;
    _image->SetTexture(texture);
    _image->Layout().Ratio = float(texture->Width()) / float(texture->Height());
    _image->SetActive(true);
    _loading->SetActive(false);
}
