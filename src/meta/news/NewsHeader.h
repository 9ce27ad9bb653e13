#pragma once
#include "engine/canvas/Controls.h"

struct News;

/// A headline among the news.
class NewsHeader : public Component {
    OBJECT(NewsHeader, Component)
public:
    Signal<NewsHeader*> OnTapped;

    void Init(Shared<::News> news);
    void SetSelected(bool selected) { _selected->SetActive(selected); }
    const Shared<::News>& News() const { return _news; }

protected:
    void OnCreated() override;

private:
    Ref<Text> _title;
    Ref<Object> _selected;
    Ref<Button> _button;

    Shared<::News> _news;
};
