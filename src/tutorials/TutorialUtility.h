#pragma once

enum class TutorialSpecialCase : int;
struct TutorialData;

/// What a tutorial does to the screens around it.
struct TutorialUtility {
    /// False for no tutorial.
    static bool Has(const TutorialData* tutorial, TutorialSpecialCase specialCase);
    /// The one that is available now, or none; also where there is no manager.
    static const TutorialData* Available();
    /// Whether that one calls the player home.
    static bool CallsHome();
    /// Whether it does, and he hasn't read its story yet.
    static bool TakesOverHome();
    /// Calls the player home, or shows its battle on the map.
    static void OnShown(const TutorialData& tutorial);
    /// Calls the player home, or shows the furthest battle again.
    static void OnDismissed(const TutorialData& tutorial);
};
