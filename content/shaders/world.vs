// Scenery: everything with baked light. The words LEAF, WIRE, WINDOW, GLOSS, FAR and WATER make its variants.
#include "light.glsl"
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 facing;
layout(location = 2) in vec2 place;
layout(location = 3) in vec4 color;
#ifndef MOVED
layout(location = 4) in vec3 lightFrom;
layout(location = 5) in vec3 lightTo;
#endif
layout(location = 6) in vec4 lamps; // alpha: share of the sky that is seen
uniform vec3 lit;                // lamps burn around here: x, z, and how far
uniform float candles;           // how many people outside it have lit a candle
#ifdef WINDOW
uniform float seconds;
#endif

#ifdef MOVED
layout(location = 7) in vec4 rowX;
layout(location = 8) in vec4 rowY;
layout(location = 9) in vec4 rowZ;
layout(location = 10) in vec4 dye;
layout(location = 11) in vec4 glowingEdge;
layout(location = 12) in vec4 emission;
out vec4 edge;
out vec4 own;
#endif

uniform mat4 toCube;
uniform vec2 lens;               // from metres before the lens to depth: far from the town's middle the matrix alone is wrong by more than a note is thick
uniform mat4 toSunSpace;
uniform vec3 eye;
#ifdef WIRE
uniform float pixel;             // metres that one pixel covers at a distance of one metre
#endif
uniform float bakeBlend;

out vec3 world;
out vec3 normal;
out vec2 texel;
out vec4 tint;                   // alpha: glow
out vec3 ambient;
out vec4 veil;
out vec3 inSun;

void main()
{
    world = position;
    normal = facing.xyz;
    texel = place;
    tint = vec4(color.rgb, 1.0 - color.a);
#ifdef MOVED
    vec4 p = vec4(position, 1.0);
    world = vec3(dot(rowX, p), dot(rowY, p), dot(rowZ, p));
    normal = normalize(vec3(dot(rowX.xyz, normal), dot(rowY.xyz, normal), dot(rowZ.xyz, normal)));
    tint.rgb *= dye.rgb;
    edge = glowingEdge;
    own = emission;
#endif
    vec3 fromEye = world - eye;
    float burns = step(distance(world.xz, lit.xy), lit.z);
#ifdef WINDOW
    // Where the lamps are out candles stand behind every other window that was lit: each has a glow of its own, which tells them apart.
    float candle = step(fract(tint.a * 23.0), 0.5) * candles * (0.42 + 0.05 * sin(seconds * 7.0 + tint.a * 90.0));
    tint.a *= mix(candle, 1.0, burns);
#elif !defined(SHUTTER)
    tint.a *= burns;
#endif
#ifdef WIRE
    world += normal * length(fromEye) * (pixel * 0.55); // a cable never gets thinner than what is drawn, or it would fall into dashes
#endif
#ifdef MOVED
    vec4 light = vec4(0.0, 0.0, 0.0, 0.55 + 0.35 * smoothstep(0.0, 0.6, position.y));
#else
    vec4 light = vec4(mix(lightFrom, lightTo, bakeBlend), lamps.a);
#endif
    // Shops and stalls have an oil lamp in the bulb's place. What they give is known by its colour: lamps of the street are redder.
    // Some streets have run out of oil.
    vec3 byLamps = vec3(0.0);
    if (bakeAndLamps.y > 0.0)
    {
        float oil = 0.0;
        if (candles > 0.0)
            oil = candles * (1.0 - burns) * smoothstep(0.50, 0.58, lamps.b / max(lamps.r, 0.01)) * smoothstep(-0.7, 0.1, sin(world.x * 0.31 + 0.7) + sin(world.z * 0.27 + 2.1));
        byLamps = lamps.rgb * lamps.rgb * (4.0 * bakeAndLamps.y) * mix(vec3(0.28, 0.15, 0.06) * oil, vec3(1.0), burns);
    }

#ifdef LEAF
    // At night leaves are dark and bluish, and a crown beside a lamp doesn't shine like one.
    tint.rgb *= mix(vec3(1.0), vec3(0.72, 0.86, 1.08), min(bakeAndLamps.y, 1.0));
    byLamps *= 0.5 / (0.5 + max(byLamps.r, byLamps.g));
#else
    // Right under a lamp walls keep their colour, and the ground even more, or it would be the palest thing of the night.
    byLamps *= 1.15 / (1.0 + (normal.y > 0.7 ? 0.7 : 0.3) * max(byLamps.r, max(byLamps.g, byLamps.b)));
#endif
    ambient = ambientAt(normal, mix(1.0, light.a, bakeAndLamps.z)) + light.rgb * light.rgb * (4.0 * bakeAndLamps.x);
#ifndef LEAF
    // Whoever looks into lamplight no longer sees the blue of the night in it, nor that of the road.
    float pool = min(byLamps.r, 1.0) * min(bakeAndLamps.y, 1.0);
    ambient *= 1.0 - 0.5 * pool;
    tint.rgb *= mix(vec3(1.0), vec3(1.10, 1.0, 0.84), normal.y > 0.7 ? pool : 0.0);
#endif
    ambient += byLamps;
#ifdef FAR
    veil = hazeBefore(fromEye, 0.66);
#else
    veil = hazeBefore(fromEye, 1.0);
#endif
    inSun = (toSunSpace * vec4(world + normal * 0.05, 1.0)).xyz;
    gl_Position = toCube * vec4(world, 1.0);
    gl_Position.z = lens.x * gl_Position.w + lens.y;
}
