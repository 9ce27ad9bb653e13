/*
 * Holds one piece of news: its dates, header, paragraphs and pictures.
 */
#pragma once
#include "engine/base/Fields.h"

struct News {
    RECORD(News)
    std::string Id;
    double CreationDate = 0;
    double ExpirationDate = 0;
    std::string Header;
    // Optional, so that a missing list can be told from an empty one.
    std::optional<std::vector<std::string>> Messages;     // the paragraphs
    std::optional<std::vector<std::string>> ImageAssets;  // keys of its pictures
};
