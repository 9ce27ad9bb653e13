/*
 * Checks the geometry, colour packing and tag helpers against values that can be worked out by
 * hand. The calls share no state, and several functions hand back two points through out
 * parameters.
 */
#include "assets/MathUtility.h"
#include "assets/ColorUtility.h"
#include "assets/TagUtility.h"
#include "tests/Test.h"

using namespace MathUtility;

TEST(MathUtility, AnglesAndDistances) {
    EXPECT_FLOAT_EQ(GetAngle({1, 0, 0}, {0, 0, 0}, {0, 0, 1}), -1.5707963f);
    EXPECT_FLOAT_EQ(GetAngle({0, 0, 1}, {0, 0, 0}, {1, 0, 0}), 1.5707963f);
    EXPECT_EQ(GetAngle({0, 0, 0}, {0, 0, 0}, {1, 0, 0}), 0);
    EXPECT_EQ(GetClosestPointOnLine({0, 0, 0}, {1, 0, 0}, {2, 1, 0}), Vec3(2, 0, 0));
    // Behind the start of the ray the distance is taken to the start itself, sqrt(9 + 16) = 5;
    // ahead of it the perpendicular distance of 4 counts.
    EXPECT_EQ(DistanceToRay({0, 0, 0}, {1, 0, 0}, {-3, 4, 0}), 5);
    EXPECT_EQ(DistanceToRay({0, 0, 0}, {1, 0, 0}, {3, 4, 0}), 4);
    EXPECT_FLOAT_EQ(Remap01(2, 4, 3), 0.5f);
}

TEST(MathUtility, Intersections) {
    struct Case {
        float distance, radius0, radius1;
        int count;
        Vec2 first;
    };
    // Touching circles give one point, even where rounding affects the sum 1.9 + 3.1 = 5. For
    // radii of 5 at distance 6 the points lie at x = 3 and y = sqrt(25 - 9) = 4 to either side.
    // Circles that are apart, nested or identical give none.
    for (const Case& c : {Case{2, 1, 1, 1, {1, 0}},
                          {5, 1.9f, 3.1f, 1, {1.9f, 0}},
                          {6, 5, 5, 2, {3, -4}},
                          {3, 1, 1, 0, {}},
                          {1, 1, 3, 0, {}},
                          {0, 2, 2, 0, {}}}) {
        Vec2 first, second;
        EXPECT_EQ(FindCircleCircleIntersections(0, 0, c.radius0, c.distance, 0, c.radius1, first, second), c.count);
        if (c.count == 0)
            EXPECT_TRUE(std::isnan(first.x) && std::isnan(second.y));
        else {
            EXPECT_LT(glm::length(first - c.first), 1e-3f) << c.distance;
            EXPECT_LT(glm::length(second - c.first * Vec2(1, -1)), 1e-3f) << c.distance;
        }
    }
    Vec2 first, second;
    EXPECT_EQ(FindLineCircleIntersections(0, 0, 1, {-2, 0}, {2, 0}, first, second), 2);
    EXPECT_EQ(first, Vec2(1, 0));
    EXPECT_EQ(second, Vec2(-1, 0));
    EXPECT_TRUE(FindTangents({0, 0}, 3, {5, 0}, first, second));
    // The tangent point lies at x = r * r / d = 9 / 5.
    EXPECT_NEAR(first.x, 1.8f, 1e-5f);
    EXPECT_FALSE(FindTangents({0, 0}, 3, {1, 0}, first, second));
    // The last argument keeps only hits within the segment; without it, as below, (-2, 0) behind
    // the start is found too.
    EXPECT_EQ(FindCircleSegmentIntersections(1, {0, 0}, {0, 0}, {2, 0}, true), std::vector<Vec2>{Vec2(1, 0)});
    EXPECT_EQ(FindEllipseSegmentIntersections({2, 1}, {-4, -2}, {0, 0}, {2, 0}, false), (std::vector<Vec2>{{2, 0}, {-2, 0}}));
}

TEST(ColorUtility, PacksChannels) {
    EXPECT_EQ(ColorUtility::EncodeRGBToSingle({1, 1, 1}), 16777215);
    // Red takes the lowest byte. In the form with alpha, full alpha is 63 shifted up by 18 bits.
    EXPECT_EQ(ColorUtility::EncodeRGBToSingle({1, 0, 0}), 255);
    EXPECT_EQ(ColorUtility::EncodeRGBAToSingle({0, 0, 0, 1}), 63 * 262144);
}

TEST(TagUtility, IgnoresCase) {
    std::vector<std::string> tags{"Head", "hitbox"};
    EXPECT_TRUE(TagUtility::ContainsTag(tags, "HitBox"));
    EXPECT_FALSE(TagUtility::ContainsTag(tags, "Hit"));
    EXPECT_FALSE(TagUtility::ContainsAnyTag(tags, std::vector<std::string>{}));
}
