#pragma once

// The shaders of the 3D world. LIGHT comes before those that need it. Light is worked out for vertices, not for pixels, and what
// not all need is chosen by #define: a driver without a graphics card runs both sides of every branch.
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
    toward *= toward * toward;
    float warm = toward * toward * (1.0 - smoothstep(-0.02, 0.34, h));
    return c + sunGlow * warm * skyLow * 0.8;
}

vec3 Grey(vec3 c, float share) { return mix(c, vec3(dot(c, vec3(0.3, 0.59, 0.11))), share); }

// Soft shoulder, shadows towards plum, lights towards cream: all that a pass of its own would do.
vec3 Grade(vec3 c) {
    c *= exposure;
    c = mix(c, vec3(max(c.r, max(c.g, c.b))), 0.3 * smoothstep(1.5, 6.0, max(c.r, max(c.g, c.b))));    // what burns turns white
    float most = max(max(c.r, c.g), max(c.b, 1e-4));
    c = mix(1.0 - exp(-1.35 * c), c * (1.0 - exp(-1.35 * most)) / most, 0.6);    // half by colour, half by light: brass stays brass
    float l = dot(c, vec3(0.3, 0.59, 0.11));
    c = mix(vec3(l), c, 0.96);
    c = mix(c, c * vec3(1.06, 0.90, 1.16) + vec3(0.006, 0.002, 0.011), 1.0 - smoothstep(0.0, 0.35, l));
    c = pow(max(c, 0.0), vec3(1.0 / 2.2));
    return mix(c, c * c * (3.0 - 2.0 * c), 0.35);
}

// From the middle of the screen, whose edges are at 0.5.
float DarkCorners(vec2 at) {
    float t = smoothstep(0.18, 0.62, dot(at, at) * 1.3);
    return 1.0 - t * (0.28 + 0.06 * t);
}
)";

/// Figures, buildings, ground. A vertex hangs on one bone, or between two: capes and skirts bend that way. `figures` holds what
/// WorldRenderer::AddData puts there; equal meshes are drawn together. The renderer defines the names in capitals.
inline constexpr const char* WORLD_VERTEX = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec4 hull;         // smooth normal, for the outline alone
layout(location = 3) in vec4 tint;
layout(location = 4) in vec4 surface;      // occlusion, glow, shine, share of the second bone
layout(location = 5) in vec2 boneIds;
layout(std140) uniform Figures { vec4 figures[PER_CALL * ROWS]; };
uniform int first;
uniform mat4 camera, sunView;

struct Place { vec4 x, y, z; };

Place FindPlace(int figure) {
#ifndef FIGURE
    return Place(figures[figure], figures[figure + 1], figures[figure + 2]);
#else
    int a = figure + int(boneIds.x) * 3, b = figure + int(boneIds.y) * 3;
    return Place(mix(figures[a], figures[b], surface.w), mix(figures[a + 1], figures[b + 1], surface.w), mix(figures[a + 2], figures[b + 2], surface.w));
#endif
}
vec3 Turn(Place place, vec3 v) { return vec3(dot(place.x.xyz, v), dot(place.y.xyz, v), dot(place.z.xyz, v)); }
vec3 Move(Place place, vec3 v) { return Turn(place, v) + vec3(place.x.w, place.y.w, place.z.w); }
)";

inline constexpr const char* SHADOW_VERTEX = R"(
void main() { gl_Position = sunView * vec4(Move(FindPlace((first + gl_InstanceID) * ROWS), position), 1); }
)";
inline constexpr const char* SHADOW_PIXEL = "void main() {}";

/// A vertex gets two finished colours, in the sun and in the shade; a pixel only asks the shadow map which of them it has. What
/// is CLEAR takes no light.
inline constexpr const char* SURFACE_VERTEX = R"(
uniform vec4 lightAt[8];                   // place, and one by its reach
uniform vec3 lightColor[8];
uniform float shadowDistance;
out vec4 inShade;
#ifndef CLEAR
out vec3 bySun, onMap;                     // what the sun adds; the place in the shadow map
#endif

vec3 Lamp(vec4 lamp, vec3 color, vec3 at, vec3 n) {
    vec3 d = lamp.xyz - at;
    float l = length(d), f = max(1.0 - l * lamp.w, 0.0);
    return color * (f * f * (0.35 + 0.65 * max(dot(n, d) / l, 0.0)));
}

void main() {
    int figure = (first + gl_InstanceID) * ROWS;
    Place place = FindPlace(figure);
    vec4 own = figures[figure + BONE_ROWS], blowout = figures[figure + BONE_ROWS + 2];
    vec4 emission = figures[figure + BONE_ROWS + 3];    // its alpha: how grey
    vec3 at = Move(place, position), n = normalize(Turn(place, normal.xyz)), toEye = eye - at;
    vec3 color = pow(tint.rgb, vec3(2.2)) * 2.0 * own.rgb;
    float far = length(toEye), ao = surface.x, glow = surface.y * 2.0, shine = surface.z, burns = min(glow, 1.0);
    toEye /= far;
    float edge = 1.0 - max(dot(n, toEye), 0.0);
    gl_Position = camera * vec4(at, 1);

#ifdef CLEAR
    vec3 c = color * (1.0 + glow * 0.5);
#else
#ifdef FIGURE
    const float standsOut = 1.0;           // from the ground
#else
    const float standsOut = 0.0;
#endif
    vec3 light = mix(below, above, n.y * 0.5 + 0.5) * ao;
    for (int i = 0; i < 8; i++) light += Lamp(lightAt[i], lightColor[i], at, n);
    vec3 rim = rimColor * (edge * edge * edge * smoothstep(-0.3, 0.7, n.y + 0.35 * dot(n, toSun)));
    vec3 mirrored = reflect(-toEye, n), seen = Sky(vec3(mirrored.x, abs(mirrored.y), mirrored.z)) * 1.6;
    vec3 c = color * light * (1.0 + 0.3 * standsOut) + rim * (0.35 + color) * (0.5 + standsOut);
    c += shine * color * mix(below, seen, smoothstep(-0.25, 0.45, mirrored.y));
    c = mix(c * ao, color * (1.2 + glow), burns);
    vec3 sun = color * (smoothstep(-0.12, 0.75, dot(n, toSun)) * mix(0.7, 1.0, ao) * (1.0 + 0.3 * standsOut));
    sun = (sun + shine * 0.5 * pow(max(dot(mirrored, toSun), 0.0), 18.0)) * sunColor * (1.0 - burns);
#endif

    // A bright tint glows from the edges, a dark one covers all of the figure.
    float bright = max(blowout.r, max(blowout.g, blowout.b));
    float cover = blowout.a * mix(1.0, 0.4 + 0.6 * edge * sqrt(max(edge, 0.0)), min(bright * 4.0, 1.0));
    float haze = fog.z * smoothstep(fog.x, fog.y, far) + fog.w * exp(-max(at.y, 0.0) * 1.1) * smoothstep(fog.x * 0.35, fog.x * 1.6, far);
    haze = clamp(haze, 0.0, 1.0) * (1.0 - 0.6 * burns);
    c = mix(Grey(c, emission.a) + emission.rgb, blowout.rgb * 1.4, cover);
    c = mix(c, Sky(vec3(-toEye.x, max(-toEye.y, 0.0) * 0.4, -toEye.z)), haze);

    float strength = own.a * DarkCorners(gl_Position.xy * 0.5 / max(gl_Position.w, 0.01));
#ifdef CLEAR
    inShade = vec4(Grade(c) * strength, (1.0 - burns) * own.a) * tint.a;
#else
    vec3 lit = Grade(c + Grey(sun, emission.a) * (1.0 - cover) * (1.0 - haze)) * strength;
    inShade = vec4(far > shadowDistance ? lit : Grade(c) * strength, own.a);
    bySun = lit - inShade.rgb;
    onMap = (sunView * vec4(at + n * 0.03, 1)).xyz * 0.5 + 0.5;
#endif
}
)";
inline constexpr const char* SURFACE_PIXEL = R"(
in vec4 inShade;
#ifndef CLEAR
in vec3 bySun, onMap;
uniform sampler2DShadow shadowMap;
#endif
out vec4 pixel;
void main() {
    pixel = inShade;
#ifndef CLEAR
    pixel.rgb += bySun * texture(shadowMap, onMap);
#endif
}
)";

/// The figure once more from inside, a little larger; or, `hidden` behind something, as a pale shape.
inline constexpr const char* OUTLINE_VERTEX = R"(
uniform float hidden;
flat out vec4 ink;
void main() {
    int figure = (first + gl_InstanceID) * ROWS;
    Place place = FindPlace(figure);
    gl_Position = camera * vec4(Move(place, position), 1);
    ink = figures[figure + BONE_ROWS + 1];
    float width = figures[figure + BONE_ROWS + 4].x;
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
    pixel = vec4(Grade(c) * DarkCorners(gl_FragCoord.xy / screen - 0.5), 1);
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
    light = pow(haloColors[gl_VertexID / 6], vec3(1.0 / 2.2));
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
    t *= t;
    pixel = vec4(light * t * (0.42 + t * t * t * 0.5), 0);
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

/// The finished picture once more, blurred along its edges and nowhere else.
inline constexpr const char* SMOOTH_VERTEX = R"(
out vec2 p;
void main() {
    p = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(p * 2.0 - 1.0, 0, 1);
}
)";
inline constexpr const char* SMOOTH_PIXEL = R"(
in vec2 p;
uniform sampler2D image;
uniform vec2 texel;
out vec4 pixel;
void main() {
    ivec2 last = textureSize(image, 0) - 1, at = ivec2(p * vec2(last + 1)), low = max(at - 1, 0), high = min(at + 1, last);
    vec2 rise = texelFetch(image, high, 0).rg - texelFetch(image, low, 0).rg;
    vec2 fall = texelFetch(image, ivec2(high.x, low.y), 0).rg - texelFetch(image, ivec2(low.x, high.y), 0).rg;
    float rising = rise.r + rise.g, falling = fall.r + fall.g;
    vec2 along = vec2(falling - rising, falling + rising), size = abs(along);
    along *= texel * 0.4 / max(min(size.x, size.y) + 0.12, max(size.x, size.y) / 3.0);    // further along a flat stair
    pixel = (texture(image, p + along) + texture(image, p - along)) * 0.5;
}
)";

}  // namespace WorldShaders
