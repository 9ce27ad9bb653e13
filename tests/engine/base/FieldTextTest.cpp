/*
 * Reads a Curve from pairs of time and value; ReadFieldText returns an empty text on success and a
 * complaint otherwise.
 */
#include "engine/base/FieldText.h"
#include "engine/base/Curve.h"
#include "tests/Test.h"

TEST(FieldTextTest, ACurveIsWrittenAsTimesAndValues) {
    Curve curve = Curve::Constant(9);
    EXPECT_EQ(ReadFieldText(TypeOf<Curve>::value, &curve, "0:1  0.5:3 1:0"), "");
    // Halfway between 1 at time 0 and 3 at time 0.5.
    EXPECT_EQ(curve.Evaluate(0.25f), 2);
    EXPECT_EQ(curve.Evaluate(1), 0);
    // A missing value, a time that is no number, and times that run backwards are refused.
    for (const char* wrong : {"0", "0:", "a:1", "1:0 0:1"})
        EXPECT_NE(ReadFieldText(TypeOf<Curve>::value, &curve, wrong), "") << wrong;
}
