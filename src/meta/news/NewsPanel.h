#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class NewsHeader;
struct News;

/// What the game's makers tell: a list of headlines, and a page of the chosen one with its picture.
class NewsPanel : public Panel {
    OBJECT(NewsPanel, Panel)
public:
    void Init() override;
    /// After it was opened: at this one, or at the first.
    void Init(const News* news);

private:
    void UpdateVisuals();
    NewsHeader* GetNewsForData(const News& news) const;
    void SelectNews(NewsHeader* header);
    void OnNextButton() { TurnPage(1); }
    void OnBackButton() { TurnPage(-1); }
    void TurnPage(int step);
    void ShowPicture(const std::string& url);
    Task<> UpdateTextureFromUrl(std::string url);

    std::vector<Ref<Button>> _closeButtons;
    Ref<Text> _header, _message;
    Ref<Image> _image;
    Ref<Object> _loading, _activeNewsContent, _noNewsText;
    Ref<Button> _nextButton, _backButton;
    TemplateOf<NewsHeader> _newsPrefab;

    std::vector<Ref<NewsHeader>> _newsList;
    Shared<News> _selectedNews;
    int _messageIndex = 0;
    int _picturesShown = 0;  // a late one mustn't take the place of a newer one
};
