/*
 * Lists the fields of one piece of news.
 */
#include "model/account/News.h"

JSON_NAMESPACE("Common.News")
FIELDS(News, Id, CreationDate, ExpirationDate, Header, Messages, ImageAssets)
