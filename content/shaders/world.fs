#include "sight.glsl"
#include "light.glsl"
#include "shadow.glsl"
#include "lines.glsl"
in vec3 world;
in vec3 normal;
in vec2 texel;
in vec4 tint;
in vec3 ambient;
in vec4 veil;
in vec3 inSun;

uniform sampler2D picture;
uniform vec3 skyHorizon;
uniform vec3 skyMiddle;
uniform float seconds;
uniform float shadowShift;       // moves the border between light and shade
uniform float cover;             // 1 where alpha says what is covered, not what glows
uniform float glowing;           // how strongly lamps and lit windows shine now
uniform float closing;           // how far the shops' shutters are down

#ifdef MOVED
in vec4 edge;
in vec4 own;                     // light of its own; how much of the thing has gone, or below 0 where it opens grain by grain, and below -1.5 also where it touches him
#endif

out vec4 color;

#ifdef LEAF
// What grows is painted on rectangles: a twig has its leaves in pairs that are bent forward and one at the tip, a blossom five
// petals round its heart. What lies between them is left out; some way off the gaps close little by little, so that nothing flickers.
vec3 grown(vec3 paint, float away)
{
    // A twig right before the lens would hide half the street from whoever walks there: its leaves are the smaller the nearer they come.
#ifdef CLOSE
    float gone = followed.w < 0.0 ? 0.0 : clamp((1.9 - away) / 0.6, 0.0, 1.0);
#else
    const float gone = 0.0;
#endif
    if (texel.x < 2.0)
    {
        // What lies between the twigs goes before them, or a bare block would stand there.
        if (gone > 0.0)
            discard;

        // From close by one sees that it is leaves, too.
        float close = clamp(1.5 - away * 0.13, 0.0, 1.0);
        if (close > 0.0)
        {
            vec3 spot = floor(world * 10.0 + 0.8 * sin(world.yzx * 19.0));
            paint *= 1.0 + close * (0.42 * fract(sin(dot(spot, vec3(12.99, 78.23, 37.72))) * 437.5) - 0.26);
        }
        return paint;
    }
    float closed = clamp((away - 11.0) * 0.04, 0.0, 1.0);
    if (texel.x > 6.0)
    {
        vec2 q = texel - 8.0;
        float out2 = length(q), way = q.x * q.x / dot(q, q);

        // That is √|cos 2.5 a|, for which no driver has to find the angle a.
        float petal = sqrt(sqrt(max(0.5 + q.x / out2 * (2.5 + way * (8.0 * way - 10.0)), 0.0)));
        if (out2 > mix(0.42 + 0.56 * petal, 0.85, closed) * (1.0 - gone))
            discard;
        return out2 < 0.22 ? vec3(0.98, 0.80, 0.28) : paint * (0.80 + 0.26 * out2);
    }
    // Leaves fan out from the twig's foot in rows that lie over each other; only round the rim one sees between them.
    vec2 d = texel - vec2(2.8, 4.0);
    float far = 2.4 * length(d), row = floor(far), up = far - row, turn = 3.8 * d.y / (d.x + 0.6 * abs(d.y) + 0.05) + 0.5 * row, leaf = 0.54 * (1.0 - up * up) - abs(fract(turn) - 0.5);
    if (leaf < 0.0)
    {
        // Below the tips the next row begins.
        row += 1.0;
        turn += 0.5;
    }
    float one = floor(turn), rim = 4.4 - 0.84 * abs(one + 0.5 - 0.5 * row) - row;
    if (rim + closed < 0.0 || gone > 0.6 || (gone > 0.0 && abs(leaf) < 0.5 * gone))
        discard;
    float own = 0.93 + 0.14 * fract(one * 0.37 + row * 0.61);
    return paint * mix(own * (leaf < 0.0 ? 0.86 + 0.14 * smoothstep(0.0, 0.3, -leaf) : 0.98 + 0.08 * up), 0.96, closed);
}
#endif

void main()
{
#ifdef CLOSE
    // The camera may stand inside a wall in a fight: what touches the lens opens up.
    float away = distance(world, eye);
    if (away < 0.75 && grain() > (away - 0.62) / 0.13)
        discard;
#endif
#ifdef SHUTTER
    // Comes down from above: the corners say how far they lie below its upper edge.
    if (tint.a > closing)
        discard;
#endif
#ifdef MOVED
    // What touches him belongs to him, but for shutters and buses.
    if (own.a < 0.0 ? (own.a < -1.5 || distance(world, followed.xyz) > 1.6) && hidesFollowed(world, normal) : grain() < own.a)
        discard;
#elif defined(CLOSE)
    if (hidesFollowed(world, normal))
        discard;
#endif
#ifdef LEAF
    vec3 a = grown(tint.rgb, distance(world, eye));
#else
    vec3 a = tint.rgb * texture(picture, texel).rgb * (1.0 / 0.75);
#endif
    a *= a;
    vec3 n = normalize(normal);
    float facing = dot(n, toSun) + shadowShift;
#ifdef LEAF
    float lit = 0.55 * smoothstep(-0.35, 0.05, facing) + 0.45 * smoothstep(0.25, 0.6, facing);
#else
    // On a wall that the sun only grazes every ledge would throw a comb: it gets an even part of the light.
    float wall = 1.0 - n.y * n.y, grazed = smoothstep(0.0, 0.07, facing);
    facing -= 0.13 * wall;
    float full = smoothstep(0.0, 0.07, facing), lit = 0.62 * full + 0.38 * smoothstep(0.20, 0.32, facing);
#endif
#ifdef DARK
    // Triangles are only painted this way where lit is 0 all over them.
    vec3 sun = vec3(0.0);
#else
#ifdef SUNNY
    vec3 sun = sunColor * lit;
#else
    vec3 sun = sunColor * lit * edgeOf(sunAt(inSun));
#endif
#ifndef LEAF
    sun += sunColor * (0.26 * wall * (grazed - full));
#endif
#endif
    vec3 c = a * (ambient + sun);
#ifdef LEAF
    // Leaves before the sun let it through, and a crown is never black from below.
    float against = max(dot(normalize(world - eye), toSun), 0.0);
    c += a * sunColor * (vec3(1.1, 1.25, 0.35) * (0.34 * against * against) + vec3(0.16, 0.20, 0.06));
#endif
#ifdef SHUTTER
    float g = 0.0;
#else
    float g = tint.a * glowing;
#endif
#ifdef WINDOW
    c += g * 1.6 * (a * vec3(0.42, 0.30, 0.15) + vec3(0.22, 0.125, 0.035));
#else
    c += g * 1.6 * a * vec3(0.95, 0.80, 0.58);
#endif
#ifdef GLOSS
    vec3 v = normalize(eye - world);
    c += sun * (0.5 * smoothstep(0.965, 0.975, dot(n, normalize(v + toSun))));
    c += ambient * (0.22 * smoothstep(0.62, 0.88, 1.0 - max(dot(n, v), 0.0)));
#endif
#ifdef WATER
    // Slow crossing waves mirror the sky; far away they lie flat, so that nothing flickers.
    vec2 p = world.xz;
    float far = length(eye - world), calm = 1.0 / (1.0 + far * 0.03);
    vec3 phase = vec3(p.x * 0.9 + p.y * 0.6 + seconds * 0.8, p.y * 1.2 - p.x * 0.5 - seconds * 0.65, p.x * 2.7 + p.y * 2.1 + seconds * 1.4);
    vec3 swing = cos(phase), rise = sin(phase);
    vec2 slope = (vec2(0.9, 0.6) * swing.x + vec2(-0.5, 1.2) * swing.y + vec2(1.6, 1.2) * swing.z) * 0.045 * calm;
    vec3 wave = normalize(vec3(-slope.x, 1.0, -slope.y));
    vec3 toEye = (eye - world) / far;
    vec3 mirrored = reflect(-toEye, wave);
    mirrored.y = abs(mirrored.y);
    vec3 sky = mix(skyHorizon, skyMiddle, smoothstep(0.0, 0.35, mirrored.y));
    float grazing = 1.0 - max(dot(wave, toEye), 0.0);
    c = mix(c, sky * 0.8, 0.10 + 0.66 * grazing * grazing * grazing);
    // By day it is green over the sand and blue far out, with broad streaks where currents run.
    float dayTime = smoothstep(0.3, 1.0, sunColor.g) * (1.0 - clamp(skyHorizon.r - skyHorizon.b, 0.0, 1.0));
    vec3 depth = mix(vec3(0.075, 0.33, 0.36), vec3(0.022, 0.12, 0.30), smoothstep(12.0, 95.0, far));
    depth *= 1.0 + 0.16 * sin(p.x * 0.021 + p.y * 0.13 + seconds * 0.05) * sin(p.y * 0.31 - p.x * 0.043);
    c = mix(c, depth + 0.10 * sky, 0.72 * dayTime);
    // While the sky burns, deep water keeps its own colour.
    float dusk = clamp(skyHorizon.r - skyHorizon.b, 0.0, 1.0);
    c = mix(c, vec3(0.055, 0.145, 0.205), 0.85 * dusk);
    // Under rain clouds it is as grey as they are.
    float dull = smoothstep(0.1, 0.3, skyMiddle.g) * (1.0 - dayTime) * (1.0 - dusk);
    c = mix(c, 0.4 * skyMiddle + vec3(0.0, 0.02, 0.02), 0.7 * dull);
    float crest = (rise.x + rise.y + 0.6 * rise.z) * 0.385;
    c += (0.10 * skyHorizon + 0.04 * sun) * (smoothstep(0.70, 0.78, crest) - 0.8 * smoothstep(0.80, 0.88, crest)) * min(1.0, calm * 2.0);
    c += sun * 1.4 * smoothstep(0.982, 0.990, dot(mirrored, toSun));
#endif
#ifdef MOVED
    c += own.rgb + edge.rgb * pow(1.0 - max(dot(n, normalize(eye - world)), 0.0), edge.w);
#endif
#ifdef WATER
    c = mix(c, veil.rgb, veil.a * (1.0 - 0.7 * dusk - 0.62 * dayTime));
#else
    c = mix(c, veil.rgb, veil.a);
#endif
#if defined(LEAF) || defined(WATER) || defined(WIRE)
    color = vec4(vivid(c), max(keptBeside(g, 0.0), cover));
#else
    color = vec4(vivid(c), max(keptBeside(g, pieceOf(n)), cover));
#endif
}
