#include "ui/toasts/ToastPlace.h"

FIELDS(ToastPlace)

static std::vector<ToastPlace*> Places;
ToastPlace* ToastPlace::Newest() { return Places.empty() ? nullptr : Places.back(); }
void ToastPlace::OnEnabled() { Places.push_back(this); }
void ToastPlace::OnDisabled() { std::erase(Places, this); }
