#pragma once
#include "engine/base/Math.h"
#include "engine/render/Picture.h"
#include "engine/scene/Element.h"
#include <optional>

/// A picture that is drawn when the content is built: a <Still> of a file in content/stills.
struct Still {
    std::string Name;
    glm::ivec2 Size{0};
    std::optional<int> Rim;  // pixels round what stands before no sky
    int Blur = 0;            // pixels
    Element Subject;         // a scene with its camera, or an element of the canvas

    /// What it doesn't say, its file's root does.
    static Still Read(const Element& still, const Element& stills);

    bool IsOfWorld() const { return Subject.Tag == "Node"; }
    /// How many times as large it is drawn.
    int Oversize() const;
    /// `drawn` is oversized, its colours multiplied by its alpha.
    Picture Finish(const Picture& drawn) const;
};
