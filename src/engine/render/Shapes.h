#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Element.h"
#include <array>
#include <string>
#include <vector>

/// What a shape can be, as forms.xml names it: rings stacked upwards, or an outline cut from a plate.
struct Form {
    enum class Kind { Rings, Outline, Box, Ground };
    struct Ring {
        float Height, Width, Depth, Shift;  // in parts of the shape's size; Shift moves the ring forwards
    };

    std::string Name;
    Kind Is = Kind::Rings;
    std::vector<Ring> Rings;
    std::vector<Vec2> Outline;
    int Sides = 8;
    float Corner = -1;  // a rectangular ring with its corners cut by this share
    float Arc = 0;      // degrees round the back that the wall covers, Thick deep; 0 is a full ring
    float Thick = 0.1f;
    float Edge = 0.012f;  // metres from an outline to the flat of the plate
    float Soft = 0.5f;    // 0 flat facets, 1 smooth
    bool Open = false;    // without lid and floor

    static Form Read(const Element& element);
};

using Triangle = std::array<Vec3, 3>;

/// The shape stands on its place: x and z about the middle, y from 0 up. A bevel below 0 is chosen by the size.
/// No stretch between two rings is longer than `stretch` metres, so that baked shade has vertices to lie on.
std::vector<Triangle> BuildForm(const Form& form, Vec3 size, float bevel, float stretch);

struct Corner {
    Vec3 Position, Normal, Hull;  // Hull: the smooth normal, for the outline
    float Height;                 // 0 at the shape's foot, 1 at its top: for the colour's two ends
};
/// Three corners a triangle, placed by `place`, with normals between flat and smooth.
std::vector<Corner> ShadeForm(const std::vector<Triangle>& triangles, const Mat4& place, float soft);
