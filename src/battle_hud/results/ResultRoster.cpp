/*
 * Lays out empty character cards in rows under one content object and returns them in order.
 */
#include "battle_hud/results/ResultRoster.h"

std::vector<Ref<CharacterChiclet>> ResultRoster::MakeChiclets(size_t count, const TemplateOf<Widget>& row,
                                                              const TemplateOf<CharacterChiclet>& chiclet, Object& content) {
    std::vector<Ref<CharacterChiclet>> chiclets;
    Ref<Widget> lastRow;
    for (size_t i = 0; i < count; i++) {
        // Cards 0, 5 and 10 open a row, so seven cards make two rows, of five and two.
        if (i % MAX_ROW_COUNT == 0)
            lastRow = row.Instantiate(&content);
        chiclets.push_back(chiclet.Instantiate(&lastRow->Owner()));
    }
    return chiclets;
}
