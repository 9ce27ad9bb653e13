#pragma once

// The shaders of the 3D world. WORLD_LIGHT comes before each of them.
namespace WorldShaders {

/// What all share: the sky, the light, the grade. Colours are linear until Grade().
inline constexpr const char* LIGHT = R"(
uniform vec3 eye, toSun, sunColor, skyTop, skyMid, skyLow, above, below, rimColor;
uniform vec2 glowAt;                      // where the horizon burns
uniform vec4 fog;                         // from, to, most, mist
uniform float skyHeight, stars, sunGlow, exposure;
uniform vec2 screen;

vec3 Sky(vec3 dir) {
    float h = dir.y / skyHeight, toward = max(dot(normalize(dir.xz), glowAt), 0.0);
    vec3 c = mix(skyLow, skyMid, smoothstep(-0.02, 0.16, h));
    c = mix(c, skyTop, smoothstep(0.10, 0.48, h));
    float warm = pow(toward, 6.0) * (1.0 - smoothstep(-0.02, 0.34, h));
    return c + sunGlow * warm * skyLow * 0.8;
}

#ifdef FRAGMENT
// Soft shoulder, shadows towards plum, lights towards cream, dark corners: all that a pass of its own would do.
vec3 Grade(vec3 c) {
    c *= exposure;
    c = mix(c, vec3(max(c.r, max(c.g, c.b))), 0.3 * smoothstep(1.5, 6.0, max(c.r, max(c.g, c.b))));    // what burns turns white
    float most = max(max(c.r, c.g), max(c.b, 1e-4));
    c = mix(1.0 - exp(-1.35 * c), c * (1.0 - exp(-1.35 * most)) / most, 0.6);    // half by colour, half by light: brass stays brass
    float l = dot(c, vec3(0.3, 0.59, 0.11));
    c = mix(vec3(l), c, 0.96);
    c = mix(c, c * vec3(1.06, 0.90, 1.16) + vec3(0.006, 0.002, 0.011), 1.0 - smoothstep(0.0, 0.35, l));
    vec2 v = gl_FragCoord.xy / screen - 0.5;
    c *= 1.0 - 0.55 * smoothstep(0.18, 0.62, dot(v, v) * 1.3);
    c = pow(max(c, 0.0), vec3(1.0 / 2.2));
    return mix(c, c * c * (3.0 - 2.0 * c), 0.35);
}
#endif
)";

/// Figures, buildings, ground. A vertex hangs on one bone, or between two: capes and skirts bend that way. `figures` holds what
/// WorldRenderer::FigureData holds; equal meshes are drawn together.
inline constexpr const char* WORLD_VERTEX = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec4 hull;         // smooth normal, for the outline alone
layout(location = 3) in vec4 tint;
layout(location = 4) in vec4 surface;      // occlusion, glow, shine, share of the second bone
layout(location = 5) in vec2 boneIds;
layout(std140) uniform Figures { vec4 figures[15 * 65]; };
uniform int first;
uniform mat4 camera, sunView;

struct Place { vec4 x, y, z; };

Place FindPlace(int figure) {
    int a = figure + int(boneIds.x) * 3, b = figure + int(boneIds.y) * 3;
    return Place(mix(figures[a], figures[b], surface.w), mix(figures[a + 1], figures[b + 1], surface.w), mix(figures[a + 2], figures[b + 2], surface.w));
}
vec3 Turn(Place place, vec3 v) { return vec3(dot(place.x.xyz, v), dot(place.y.xyz, v), dot(place.z.xyz, v)); }
vec3 Move(Place place, vec3 v) { return Turn(place, v) + vec3(place.x.w, place.y.w, place.z.w); }
)";

inline constexpr const char* SHADOW_VERTEX = R"(
void main() { gl_Position = sunView * vec4(Move(FindPlace((first + gl_InstanceID) * 65), position), 1); }
)";
inline constexpr const char* SHADOW_PIXEL = "void main() {}";

inline constexpr const char* SURFACE_VERTEX = R"(
out vec3 at, n, inSun;
out vec4 color;
out vec3 matter;
flat out vec4 blowout, emission;           // emission: colour, and how grey
flat out vec2 kind;                        // is it a figure; how much is there of it
void main() {
    int figure = (first + gl_InstanceID) * 65;
    Place place = FindPlace(figure);
    at = Move(place, position);
    n = Turn(place, normal.xyz);
    color = vec4(pow(tint.rgb, vec3(2.2)) * 2.0 * figures[figure + 60].rgb, tint.a);
    matter = vec3(surface.x, surface.y * 2.0, surface.z);
    blowout = figures[figure + 62];
    emission = figures[figure + 63];
    kind = vec2(figures[figure + 64].x, figures[figure + 60].a);
    inSun = (sunView * vec4(at + normalize(n) * 0.03, 1)).xyz * 0.5 + 0.5;
    gl_Position = camera * vec4(at, 1);
}
)";
inline constexpr const char* SURFACE_PIXEL = R"(
in vec3 at, n, inSun;
in vec4 color;
in vec3 matter;
flat in vec4 blowout, emission;
flat in vec2 kind;
uniform sampler2DShadow shadowMap;
uniform vec4 lightAt[8];                   // place and reach
uniform vec3 lightColor[8];
uniform int lights;
uniform float shadowDistance;
out vec4 pixel;

float Lit(float far) {                     // four taps, each smoothed by the hardware
    if (far > shadowDistance || any(greaterThan(abs(inSun - 0.5), vec3(0.499)))) return 1.0;
    float s = 0.0, r = 1.1 / 2048.0;
    s += texture(shadowMap, inSun + vec3(-r, -r * 0.4, 0)) + texture(shadowMap, inSun + vec3(r * 0.4, -r, 0));
    s += texture(shadowMap, inSun + vec3(r, r * 0.4, 0)) + texture(shadowMap, inSun + vec3(-r * 0.4, r, 0));
    return s * 0.25;
}

void main() {
    vec3 normal = normalize(n), toEye = eye - at;
    float far = length(toEye), ao = matter.x, glow = matter.y, shine = matter.z, figure = kind.x;
    toEye /= far;
    vec3 c;
    if (color.a < 0.995) c = color.rgb * (1.0 + glow * 0.5);
    else {
        float lit = Lit(far), sun = smoothstep(-0.12, 0.75, dot(normal, toSun)) * lit;
        vec3 light = sunColor * sun * mix(0.7, 1.0, ao);
        light += mix(below, above, normal.y * 0.5 + 0.5) * ao * ao;
        for (int i = 0; i < lights; i++) {
            vec3 d = lightAt[i].xyz - at;
            float l = length(d), f = max(1.0 - l / lightAt[i].w, 0.0);
            light += lightColor[i] * f * f * (0.35 + 0.65 * max(dot(normal, d / l), 0.0)) * ao;
        }
        float edge = 1.0 - max(dot(normal, toEye), 0.0);
        vec3 rim = rimColor * edge * edge * edge * ao * smoothstep(-0.3, 0.7, normal.y + 0.35 * dot(normal, toSun));
        c = color.rgb * light * (1.0 + 0.3 * figure) + rim * (0.35 + color.rgb) * (0.5 + figure);    // figures stand out from the ground
        if (shine > 0.0) {
            vec3 mirrored = reflect(-toEye, normal);
            float spot = pow(max(dot(mirrored, toSun), 0.0), 18.0) * lit;
            vec3 seen = Sky(vec3(mirrored.x, abs(mirrored.y), mirrored.z)) * 1.6;
            c += shine * (color.rgb * mix(below, seen, smoothstep(-0.25, 0.45, mirrored.y)) * ao + sunColor * spot * 0.5);
        }
        c = mix(c, color.rgb * (1.2 + glow), min(glow, 1.0));
    }
    c = mix(c, vec3(dot(c, vec3(0.3, 0.59, 0.11))), emission.a) + emission.rgb;
    // A bright tint glows from the edges, a dark one covers all of the figure.
    float bright = max(blowout.r, max(blowout.g, blowout.b));
    float cover = mix(1.0, 0.4 + 0.6 * pow(1.0 - max(dot(normal, toEye), 0.0), 1.5), min(bright * 4.0, 1.0));
    c = mix(c, blowout.rgb * 1.4, blowout.a * cover);
    vec3 dir = -toEye;
    float haze = fog.z * smoothstep(fog.x, fog.y, far) + fog.w * exp(-max(at.y, 0.0) * 1.1) * smoothstep(fog.x * 0.35, fog.x * 1.6, far);
    c = mix(c, Sky(vec3(dir.x, max(dir.y, 0.0) * 0.4, dir.z)), clamp(haze, 0.0, 1.0) * (1.0 - 0.6 * min(glow, 1.0)));
    c = Grade(c);
    pixel = vec4(c * color.a, color.a * (1.0 - min(glow, 1.0) * step(color.a, 0.994))) * kind.y;
}
)";

/// The figure once more from inside, a little larger; or, `hidden` behind something, as a pale shape.
inline constexpr const char* OUTLINE_VERTEX = R"(
uniform float hidden;
flat out vec4 ink;
void main() {
    int figure = (first + gl_InstanceID) * 65;
    Place place = FindPlace(figure);
    gl_Position = camera * vec4(Move(place, position), 1);
    ink = figures[figure + 61];
    float width = figures[figure + 64].y;
    if (hidden > 0.5) {
        ink = vec4(0.36, 0.56, 0.68, 1);
        return;
    }
    vec3 h = mat3(camera) * Turn(place, hull.xyz);
    gl_Position.xy += normalize(h.xy + 1e-5) * width * 0.002 * vec2(screen.y / screen.x, 1) * gl_Position.w;
    gl_Position.z += 0.0006 * gl_Position.w;
}
)";
inline constexpr const char* OUTLINE_PIXEL = R"(
flat in vec4 ink;
out vec4 pixel;
void main() { pixel = ink; }
)";

inline constexpr const char* SKY_VERTEX = R"(
uniform mat4 unproject;
out vec3 far;
void main() {
    vec2 p = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    vec4 w = unproject * vec4(p, 1, 1);
    far = w.xyz / w.w;
    gl_Position = vec4(p, 1, 1);
}
)";
inline constexpr const char* SKY_PIXEL = R"(
in vec3 far;
out vec4 pixel;
void main() {
    vec3 dir = normalize(far - eye), c = Sky(dir);
    if (stars > 0.0 && dir.y > 0.0) {
        vec2 g = vec2(atan(dir.x, dir.z) * 60.0, dir.y * 70.0), cell = floor(g);
        vec2 r = fract(sin(vec2(dot(cell, vec2(127.1, 311.7)), dot(cell, vec2(269.5, 183.3)))) * 43758.5);
        float s = (1.0 - smoothstep(0.02, 0.10, length(fract(g) - 0.2 - r * 0.6))) * step(0.80, fract(r.x * 7.0 + r.y * 3.0));
        c += stars * s * smoothstep(0.12, 0.4, dir.y) * vec3(0.9, 0.8, 1.0) * (0.2 + r.y);
    }
    pixel = vec4(Grade(c), 1);
}
)";

/// The glow round lanterns: quads that face the camera, added to the picture.
inline constexpr const char* HALO_VERTEX = R"(
uniform mat4 camera;
uniform vec4 halos[32];                    // place and size
uniform vec3 haloColors[32];
out vec2 p;
flat out vec3 light;
void main() {
    vec4 halo = halos[gl_VertexID / 6];
    light = haloColors[gl_VertexID / 6];
    p = vec2[6](vec2(-1, -1), vec2(1, -1), vec2(1, 1), vec2(-1, -1), vec2(1, 1), vec2(-1, 1))[gl_VertexID % 6];
    vec3 z = normalize(halo.xyz - eye), x = normalize(cross(vec3(0, 1, 0), z)), y = cross(z, x);
    gl_Position = camera * vec4(halo.xyz - z * 0.25 + (x * p.x + y * p.y) * halo.w, 1);
}
)";
inline constexpr const char* HALO_PIXEL = R"(
in vec2 p;
flat in vec3 light;
out vec4 pixel;
void main() {
    float t = max(1.0 - length(p), 0.0);
    pixel = vec4(pow(light, vec3(1.0 / 2.2)) * (t * t * 0.42 + pow(t, 8.0) * 0.5), 0);
}
)";

/// Particles, lines, sprites and flat shapes: finished triangles with finished colours.
inline constexpr const char* EFFECT_VERTEX = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;           // -1 to 1 over a soft disc; of a sprite its place in the picture
layout(location = 2) in vec4 color;
layout(location = 3) in float glow;        // 1 adds to what is behind; of a sprite, how grey it is
uniform mat4 camera;
out vec2 p;
out vec4 ink;
out float light;
void main() {
    p = uv;
    ink = color;
    light = glow;
    gl_Position = camera * vec4(position, 1);
}
)";
inline constexpr const char* EFFECT_PIXEL = R"(
in vec2 p;
in vec4 ink;
in float light;
uniform sampler2D image;
uniform float hasImage;
out vec4 pixel;
void main() {
    float a = ink.a * (1.0 - smoothstep(0.4, 1.0, length(p)));
    pixel = vec4(ink.rgb * a, a * (1.0 - light));
    if (hasImage > 0.5) {
        vec4 c = texture(image, p) * ink;
        pixel = vec4(mix(c.rgb, vec3(dot(c.rgb, vec3(0.3, 0.59, 0.11))), light) * c.a, c.a);
    }
}
)";

}  // namespace WorldShaders
