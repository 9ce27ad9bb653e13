/*
 * Finds the first key later than the asked time and blends it with the one before. Both
 * evaluations need keys sorted by time; a time before the first or after the last gets that key's
 * value.
 */
#include "engine/base/Curve.h"
#include <cmath>

float Curve::Evaluate(float time) const {
    if (Keys.empty())
        return 0;
    if (time <= Keys.front().Time)
        return Keys.front().Value;
    for (size_t i = 1; i < Keys.size(); i++) {
        const Key &from = Keys[i - 1], &to = Keys[i];
        // Keeps the length below above 0: the time lies at or after `from` and before `to`.
        if (time >= to.Time)
            continue;
        if (std::isinf(from.Out) || std::isinf(to.In))
            return from.Value;
        // Tangents are in value per unit of time, hence times the length. From 0:0 to 2:4 with
        // both tangents 2, time 1 gives t = 0.5 and 0.5 + 2 - 0.5 = 2.
        float length = to.Time - from.Time, t = (time - from.Time) / length, t2 = t * t, t3 = t2 * t;
        return (2 * t3 - 3 * t2 + 1) * from.Value + (t3 - 2 * t2 + t) * length * from.Out + (3 * t2 - 2 * t3) * to.Value +
               (t3 - t2) * length * to.In;
    }
    return Keys.back().Value;
}

void Curve::Straighten() {
    for (size_t i = 1; i < Keys.size(); i++) {
        Key &from = Keys[i - 1], &to = Keys[i];
        // Two keys at the same time would divide by 0.
        from.Out = to.In = to.Time == from.Time ? 0 : (to.Value - from.Value) / (to.Time - from.Time);
    }
    if (!Keys.empty()) {
        Keys.front().In = Keys.front().Out;
        Keys.back().Out = Keys.back().In;
    }
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
    Curve line{{{fromTime, fromValue}, {toTime, toValue}}};
    line.Straighten();
    return line;
}

Curve Curve::EaseInOut(float fromTime, float fromValue, float toTime, float toValue) {
    return {{{fromTime, fromValue, 0, 0}, {toTime, toValue, 0, 0}}};
}

Color Gradient::Evaluate(float time) const {
    if (Keys.empty())
        return {};
    if (time <= Keys.front().Time)
        return Keys.front().Value;
    for (size_t i = 1; i < Keys.size(); i++)
        if (time < Keys[i].Time)
            return Mix(Keys[i - 1].Value, Keys[i].Value, (time - Keys[i - 1].Time) / (Keys[i].Time - Keys[i - 1].Time));
    return Keys.back().Value;
}
