#version 330
// People: two steps of light with a warm and a cool side, a rim against the sun, a band of shine on hair.
// With the word INK only the outline, which is far cheaper to paint; with BELOW what has neither eyes, mouth nor neck,
// of somebody who neither glows nor vanishes.
#ifdef WORLD
#include "light.glsl"
in vec2 onBody;
#ifdef ROOM
in vec3 brightSide;
in vec3 darkSide;
#else
#include "shadow.glsl"
in vec3 inSun;
in vec4 veil;
#endif
uniform vec4 lamps;              // linear light of the lamps around, alpha: how much of it the sun outshines, or how much it lifts the dark side in a room; and where most of it comes from
uniform vec4 road;               // what the lit road throws back, and its height
uniform vec3 toLamps;
uniform vec4 edge;               // a glowing edge, and how narrow it is
uniform vec3 emission;
uniform vec4 overlay;            // light that wanders over the body, alpha: how much of it
uniform float seconds;
uniform float cover;             // how much he covers of what is behind him, where alpha says that, and not what glows
#else
uniform vec3 toSun;
#endif
in vec3 world;
in vec3 normal;
in vec2 texel;
in float shade;

uniform sampler2D picture;       // alpha: 0 cloth, .24 eye, .39 skin to .53 throat, from .78 hair
uniform vec4 eye;
uniform vec3 keyColor;
uniform vec3 shadeColor;
uniform vec3 rimColor;
uniform vec4 flash;              // a colour over everything, alpha: how much
uniform vec4 outlineColor;       // alpha: how much of it replaces the ink
uniform vec4 eyesArea;           // where the eyes rest in the picture
uniform vec2 eyesShift;          // from there to the state they are in
uniform vec4 mouthArea;
uniform vec2 mouthShift;
uniform vec2 gaze;               // how far the irises have moved in the picture
uniform vec3 dye;                // more of each colour, for everything and for skin
uniform vec3 skinDye;

out vec4 color;

#ifdef INK
// Under a bent head the skin folds, and one looks at the inside of the outline: there it has the colour of shade.
float inFold(vec2 at)
{
    at *= 1024.0;
    vec3 chin = vec3(all(greaterThan(at, vec2(78.0, 384.0))) && all(lessThan(at, vec2(282.0, 430.0))),
        all(greaterThan(at, vec2(788.0, 630.0))) && all(lessThan(at, vec2(891.0, 686.0))),
        all(greaterThan(at, vec2(788.0, 922.0))) && all(lessThan(at, vec2(952.0, 978.0))));
    return max(chin.x, max(chin.y, chin.z));
}
#endif

#ifndef INK
// How much a place belongs to the throat, which is painted under the jaw and on the neck, and how much of the light the chin keeps from it.
vec2 onNeck(vec2 at, float kind)
{
    at *= 1024.0;
    // The neck has its own corner of the picture, 156 mm high and all the way round. Elsewhere hair that ends on skin would look the same.
    vec2 neck = (at - vec2(714.0, 944.0)) / vec2(310.0, 80.0);
    bool isNeck = all(greaterThan(neck, vec2(0.0))), isJaw = at.y > 380.0 && at.y < 430.0 && at.x < 360.0 || at.y > 600.0 && at.y < 700.0 && at.x > 700.0;
    float share = isNeck || isJaw ? clamp((kind - 0.396) * 7.3, 0.0, 1.0) : 0.0;
    float front = (1.0 - smoothstep(0.12, 0.30, abs(neck.x - 0.5))) * (1.0 - smoothstep(0.26, 0.46, neck.y));
    return vec2(share, isNeck ? share * front : share);
}

// Limbs and trunk lie in the lower left of the picture.
float onLimbs(vec2 at)
{
    return at.x * 1024.0 < 714.0 && at.y * 1024.0 > 430.0 ? 1.0 : 0.0;
}

// So have collars, which are folded so finely that light along their edges would only be patches.
float onCollar(vec2 at)
{
    return at.x * 1024.0 < 380.0 && at.y * 1024.0 > 930.0 ? 1.0 : 0.0;
}
#endif

#ifdef WORLD
// Bands of light climb the body, stronger at its edges, and fade towards its lower end.
vec3 shining(float side)
{
    if (overlay.a <= 0.0)
        return emission;
    float wave = fract(onBody.y * 2.0 - seconds * 0.9);
    float band = smoothstep(0.10, 0.55, wave) * (1.0 - smoothstep(0.72, 0.80, wave));
    return emission + overlay.rgb * (overlay.a * (0.12 + 0.88 * band) * (0.35 + 0.65 * clamp(onBody.x, 0.0, 1.0)) * (0.20 + 0.80 * side));
}

// Skin keeps its colour: whatever light there is, it is neither black nor white, and only half as red as the evening.
uniform float lookedAt;          // 1 for whom the picture is about, less for passers-by
vec3 bearable(vec3 shown, vec3 paint, float share)
{
    vec3 light = shown / max(paint, vec3(0.03));
    float much = dot(light, vec3(0.3, 0.59, 0.11));
    float least = 0.62 * lookedAt, kept = much < least ? mix(least, much, 0.35) : much > 1.06 ? 1.06 + 0.3 * (much - 1.06) : much;
    return mix(shown, paint * mix(light / max(much, 0.001), vec3(1.0), 0.45) * kept, share);
}

// Nor does hair turn purple or red under lamps: it takes how bright they are and little of their colour, and black stays black.
vec3 ownHair(vec3 shown, vec3 paint, float share)
{
    const vec3 seen = vec3(0.3, 0.59, 0.11);
    float own = max(dot(paint, seen), 0.02), much = dot(shown, seen) / own;
    vec3 calm = mix(paint, vec3(own), 0.6 * smoothstep(0.20, 0.10, own));
    return mix(shown, calm * (much > 1.1 ? 1.1 + 0.35 * (much - 1.1) : much), 0.8 * share);
}

// From the colour that is shown back to light, and with what the world adds to it.
vec3 inWorld(vec3 c, vec3 added)
{
    c = min(c, vec3(1.0));
    vec3 light = 0.155 * c / (1.019 - c);
#ifdef ROOM
    return tone(light * added);
#else
    return tone(mix(light + added, veil.rgb, veil.a));
#endif
}
#endif

// How much of a spot is eyeball.
float eyeball(float kind)
{
    return clamp(min((0.392 - kind) * 6.4, kind * 8.5 - 1.0), 0.0, 1.0);
}

// A spot that is partly lid has the lid's line in it.
float wholly(float eye)
{
    return clamp(4.0 * eye - 3.0, 0.0, 1.0);
}

void main()
{
#ifdef INK
    vec3 c = texture(picture, texel).rgb * (1.0 + dye);
    vec3 ink = c * c * vec3(0.34, 0.27, 0.31) + vec3(0.045, 0.025, 0.035);
    ink = mix(ink, c * vec3(0.80, 0.72, 0.74), inFold(texel));
    ink = mix(mix(ink, outlineColor.rgb, outlineColor.a), flash.rgb, flash.a * 0.6);
#ifdef ROOM
    color = vec4(inWorld(ink, darkSide) + edge.rgb * 0.5, cover);
#elif defined(WORLD)
    color = vec4(inWorld(ink, edge.rgb * 0.5), cover);
#else
    color = vec4(ink, 1.0);
#endif
#else
#ifdef BELOW
    vec4 paint = texture(picture, texel);
#else
    vec2 at = texel;
    bool atEyes = all(greaterThan(texel, eyesArea.xy)) && all(lessThan(texel, eyesArea.zw));
    if (atEyes)
        at += eyesShift;
    bool atMouth = all(greaterThan(texel, mouthArea.xy)) && all(lessThan(texel, mouthArea.zw));
    if (atMouth && !atEyes)
        at += mouthShift;
    vec4 paint = textureGrad(picture, at, dFdx(texel), dFdy(texel));
    if (atEyes)
    {
        float eye = eyeball(paint.a);
        if (eye > 0.0)
        {
            // The iris is where it was painted, moved; where it left, the white shows. Along the lower lid it goes on as it is just above.
            vec4 moved = textureGrad(picture, at - gaze, dFdx(texel), dFdy(texel));
            float left = max(0.0, wholly(eye) - wholly(eyeball(moved.a)));
            vec4 above = textureGrad(picture, at - gaze - vec2(0.0, 0.004), dFdx(texel), dFdy(texel));
            vec3 shown = mix(vec3(0.93, 0.90, 0.88), above.rgb, wholly(eyeball(above.a)));
            paint.rgb = mix(paint.rgb, mix(moved.rgb, shown, left), eye);
        }
    }
#endif
    vec3 c = paint.rgb * (1.0 + dye);
    float skin = 1.0 - clamp(max(0.392 - paint.a, paint.a - 0.533) * 5.0, 0.0, 1.0);
    float hair = smoothstep(0.70, 0.77, paint.a);
    c *= 1.0 + skinDye * skin;
    vec3 n = normalize(normal);
    vec3 v = normalize(eye.xyz - world);
#ifdef BELOW
    const vec2 neck = vec2(0.0);
#else
    vec2 neck = onNeck(texel, paint.a);
#endif
    float collar = onCollar(texel), open = max(smoothstep(0.15, 0.72, shade), max(0.85 * neck.x, 0.7 * collar));
    float sun = dot(n, toSun);
    // On skin, creases must not cut pieces out of the light.
    float x = sun - mix(0.45, 0.12, skin) * (1.0 - open);
    // Between collar and chin hard patches of sun would look like wounds: there light is soft.
    float width = mix(mix(0.035, 0.07, skin), 0.45, neck.x);
    float lit = smoothstep(0.06 - width, 0.06 + width, x);
#if defined(WORLD) && !defined(ROOM)
    lit *= sunAt(inSun);
#endif
    float edgeOfShade = lit * (1.0 - lit) * (1.0 - neck.x);
    lit *= 1.0 - neck.y;

    // The chin's own shadow is painted on the neck: where no light falls it isn't darkened twice, nor as red as a cut.
    vec3 dark = c * mix(vec3(0.70, 0.67, 0.80), mix(vec3(0.80, 0.68, 0.70), vec3(0.88, 0.84, 0.86), neck.y), skin) * shadeColor;
    dark *= mix(vec3(0.75, 0.73, 0.77), vec3(1.0), open);
#if defined(WORLD) && !defined(ROOM)
    // Bodies stay round without sun: the sky brightens what looks up, and a second step parts full light from passing light.
    dark *= 0.78 + 0.30 * smoothstep(-0.55, 0.45, n.y + 0.35 * dot(n, v));
    vec3 bright = c * keyColor * mix(0.86, 1.03, smoothstep(0.30, 0.40, x));
#else
    vec3 bright = c * keyColor;
#endif
    // Fingers stay apart in full light.
    bright *= mix(vec3(1.0), mix(vec3(0.62, 0.46, 0.44), vec3(1.0), open), skin * onLimbs(texel));
    dark *= 1.0 + 0.2 * skin;
    vec3 result = mix(dark, bright, lit);
    result += skin * c * vec3(0.12, 0.01, -0.02) * edgeOfShade * 2.0;

    float side = 1.0 - dot(n, v);
    float rim = smoothstep(0.66, 0.74, side) * smoothstep(0.05, -0.15, sun) * (1.0 - collar) * (1.0 - skin * smoothstep(0.0, -0.3, n.y)) * (1.0 - neck.x);
    result += 0.42 * rim * open * (0.55 * c + 0.1) * rimColor;

    vec3 a = normalize(vec3(0.0, 0.85, 0.0) + 0.62 * v + 0.25 * toSun);
    float band = dot(n, a) + (paint.a - 0.89) * 0.36;
    float shine = smoothstep(0.880, 0.892, band) * (1.0 - smoothstep(0.945, 0.957, band)) * smoothstep(0.06, -0.14, n.y - a.y) * hair * mix(0.45, 1.0, lit);
    vec3 glint = 0.7 * shine * (0.75 * c * (1.15 - max(c.r, c.g)) + 0.08) * keyColor;
    result += glint;

#if defined(WORLD) && !defined(ROOM)
    // At night nobody sinks into the dark: what would be blacker than a quarter is lifted, and keeps its folds.
    float brightest = max(result.r, max(result.g, result.b)), night = clamp(2.6 - 2.6 * keyColor.r, 0.0, 1.0) * (1.0 - hair);
    result *= sqrt(1.0 + night * 0.06 / (brightest * brightest + 0.0016));
#endif
#ifndef BELOW
    result = mix(result, flash.rgb, flash.a);
#endif
#ifdef ROOM
    float lifted = lamps.a * smoothstep(-0.35, 0.50, dot(n, toLamps)) * open;
    vec3 shown = inWorld(result, mix(darkSide, brightSide, max(lifted, smoothstep(-0.25, 0.45, x))));
    shown = ownHair(shown, c + glint, hair * (1.0 - flash.a));
    // White cloth in full light stays round and keeps its folds, or it would be a hole in the picture.
    float white = smoothstep(0.60, 0.85, min(c.r, min(c.g, c.b))) * (1.0 - skin) * (1.0 - hair) * (1.0 - flash.a);
    shown *= 1.0 - white * lit * (0.05 + 0.15 * smoothstep(0.95, 0.15, x) + 0.12 * smoothstep(0.25, 0.75, side) + 0.14 * smoothstep(1.0, 0.5, shade));
    color = vec4(bearable(shown, c, skin * (1.0 - flash.a)) + edge.rgb * pow(side, edge.w) + shining(side), cover);
#elif defined(WORLD)
    // The lit road shines back on legs and on whatever looks down, and lamps draw an edge.
    float low = clamp(1.25 - (world.y - road.w), 0.0, 1.0) * (0.6 - 0.4 * n.y), edgeLit = smoothstep(0.58, 0.80, side) * smoothstep(-0.3, 0.5, dot(n, toLamps)) * open * (1.0 - collar);
    vec3 added = c * c * lamps.rgb * (1.0 - lamps.a * lit) * (0.30 + 0.70 * smoothstep(-0.15, 0.30, dot(n, toLamps))) * mix(0.45, 1.0, open);
    added += road.rgb * ((c * c + 0.012) * (0.8 * low) + 0.5 * edgeLit);
#ifdef BELOW
    const vec3 glowing = vec3(0.0);
    float own = 1.0 - veil.a;
#else
    vec3 glowing = edge.rgb * pow(side, edge.w) + shining(side);
    float own = (1.0 - flash.a) * (1.0 - veil.a) * (1.0 - min(dot(glowing, vec3(4.0)), 1.0));
#endif
    vec3 shown = ownHair(bearable(inWorld(result, added + glowing), c, skin * own), c + glint, hair * own);
    // Nor does anybody shine out of the night like a lamp.
    float brightness = max(shown.r, max(shown.g, shown.b));
    color = vec4(shown * mix(1.0, min(1.0, 0.3 + 0.42 / max(brightness, 0.001)), night * own), cover);
#else
    color = vec4(result, 1.0);
#endif
#endif
}
