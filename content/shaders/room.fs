// Rooms. The word FAR makes the painted view outside the windows, GLOSS what shines, SHADEDROOM what people throw their shadows on.
#define INDOORS
#include "sight.glsl"
#include "room.glsl"
#include "lines.glsl"
in vec3 world;
in vec3 normal;
in vec2 texel;
in vec2 lightTexel;
in vec4 tint;

uniform sampler2D picture;
uniform sampler2D lightFrom;     // of the two neighbouring periods: √(light / 4), alpha: share of the sun that is seen
uniform sampler2D lightTo;
uniform vec3 ambientTint;
uniform vec3 usual;              // light in the middle of the room
uniform vec3 outside;            // light on the view outside
uniform vec3 skyColors[4];       // of this hour: low and high in a window, on clouds and under them
uniform float night;             // how much of that view is the night's
uniform float glowing;
uniform vec4 hidden;             // 1 for each of the four walls that the camera looks through
uniform vec4 wallsAt;            // where they stand

#ifdef SHADEDROOM
uniform vec4 bodies[32];         // four capsules for each of four people: from and thickness, to
uniform int people;
uniform vec4 lamp;               // the strongest one, and how far it reaches
uniform vec3 lampLight;
#endif
#ifdef GROUND
uniform vec4 mirrored[16];       // windows and lamps: middle and half the width, the way out and half the height
uniform vec3 mirroredLight[8];
uniform int mirroredCount;
uniform float gloss;
#endif

out vec4 color;

#ifdef SHADEDROOM
// How much of a light is left behind everybody; the edge is softer the farther away they stand.
float leftBy(vec3 from, vec3 way, float reach, float soft)
{
    float left = 1.0;
    for (int i = 0; i < people; i++)
    {
        vec3 gap = bodies[i * 8 + 2].xyz - from;
        float along = clamp(dot(gap, way), 0.0, reach);
        vec3 off = gap - way * along;
        if (dot(off, off) > 1.4)
            continue;

        for (int part = 0; part < 4; part++)
        {
            vec4 a = bodies[i * 8 + part * 2];
            vec3 u = bodies[i * 8 + part * 2 + 1].xyz - a.xyz, w = a.xyz - from;
            float uu = max(dot(u, u), 0.0001), uv = dot(u, way), uw = dot(u, w), vw = dot(way, w);
            float s = clamp((uv * vw - uw) / max(uu - uv * uv, 0.0001), 0.0, 1.0);
            float t = clamp(vw + s * uv, 0.0, reach);
            s = clamp((t * uv - uw) / uu, 0.0, 1.0);
            float edge = 0.006 + soft * t;
            left = min(left, smoothstep(a.w - edge, a.w + edge, distance(w + u * s, way * t)));
        }
    }

    return left;
}
#endif

vec3 sunAt(float seen, vec3 strength, vec3 toSun, vec3 n)
{
    float s = smoothstep(0.34, 0.66, seen), facing = dot(n, toSun);
    float lit = 0.62 * smoothstep(0.0, 0.07, facing) + 0.38 * smoothstep(0.30, 0.42, facing);
    return strength * (lit * s) * mix(vec3(1.0), vec3(1.25, 0.86, 0.62), 2.8 * s * (1.0 - s));
}

// The room's usual light on what never had any; it ends in no edge where a lamp reaches.
vec3 litAtLeast(vec3 light, float least, float share)
{
    const vec3 Bright = vec3(0.3, 0.59, 0.11);
    vec3 wanted = usual * ambientTint * least;
    return mix(light, wanted, share * smoothstep(1.1, 0.3, dot(light, Bright) / max(0.001, dot(wanted, Bright))));
}

void main()
{
#if !defined(GROUND) && !defined(WALL) && !defined(FAR)
    if (hidesFollowed(world, normal))
        discard;
#endif
    vec3 paint = texture(picture, texel).rgb;
#ifdef PAINTED
    if (all(lessThan(abs(paint - 0.75), vec3(0.02))))
        discard;
#endif
    vec3 a = tint.rgb * paint * (1.0 / 0.75);
#ifdef FAR
    // Day and night hang one before the other and change places grain by grain, within some minutes: nobody should look out through gauze.
    if (tint.a > 0.5 && 0.45 + 0.1 * grain() >= night)
        discard;
    a = min(a, vec3(0.97));
    vec3 c = 0.155 * a / (1.019 - a) * (tint.a > 0.5 ? vec3(1.0) : outside);
    if (tint.a < 0.5)
    {
        // Nothing else by day is painted so blue as the sky, or so white as its clouds: both take the colours of the hour.
        vec3 sky = mix(skyColors[1], skyColors[0], smoothstep(0.37, 0.86, paint.r));
        sky = mix(sky, mix(skyColors[3], skyColors[2], smoothstep(0.90, 0.98, paint.r)), smoothstep(0.87, 0.90, paint.r));
        c = mix(c, sky, smoothstep(0.83, 0.87, paint.b));
    }
    color = vec4(tone(c), 0.0);
#else
    a *= a;
    vec3 n = normalize(normal);
    vec4 stored = texture(lightFrom, lightTexel);
    vec3 light = stored.rgb * stored.rgb;
    vec3 sun = sunAt(stored.a, sunFrom, toSunFrom, n);
    if (bakeBlend > 0.0)
    {
        stored = texture(lightTo, lightTexel);
        light = mix(light, stored.rgb * stored.rgb, bakeBlend);
        sun += sunAt(stored.a, sunTo, toSunTo, n);
    }

    light *= 4.0 * ambientTint;

    // Far from the lamp a room is dim, but never so dark that one no longer sees what is in it.
    light *= 1.0 + 1.1 / (1.0 + 12.0 * dot(light, vec3(0.3, 0.59, 0.11)));

    // No light ever fell on what stands behind and under furniture that has vanished.
    light = litAtLeast(light, 0.5, max(followed.w, 0.0) * smoothstep(6.0, 3.0, distance(world, eye)));
    light = litAtLeast(light, 0.7, goneFrom(world, 0.12));
    vec4 bare = hidden * smoothstep(-1.3, -0.8, (world.zxzx - wallsAt) * vec4(1.0, 1.0, -1.0, -1.0));
    light = litAtLeast(light, 0.9, max(max(bare.x, bare.y), max(bare.z, bare.w)));

    // By day the sun's patches carry the picture: the rest is a little dimmer, cool where no window reaches, and dimmest under the ceiling.
    float lit = dot(light, vec3(0.3, 0.59, 0.11));
    vec3 dim = mix(vec3(0.84, 0.77, 0.68), vec3(0.50, 0.54, 0.68), smoothstep(0.9, 0.15, lit)) * mix(1.0, 0.6, smoothstep(1.8, 3.1, world.y));
    light *= mix(vec3(1.0), dim, (1.0 - night) * smoothstep(0.05, 0.25, lit));
    sun *= 1.7;

    // Eyes get used to an evening or a bulb: paint keeps its own colour, warm near the light and cool away from it. Neon stays as it is.
    lit = dot(light, vec3(0.3, 0.59, 0.11));
    float warm = smoothstep(0.0, 0.25, (light.g - light.b) / max(lit, 0.001));
    light = mix(light, lit * mix(vec3(1.04, 0.93, 1.10), vec3(1.38, 1.08, 0.78), smoothstep(0.05, 0.35, lit)), 0.55 * warm);
#ifdef SHADEDROOM
    if (people > 0)
    {
        if (dot(sun, sun) > 0.0001)
            sun *= leftBy(world, bakeBlend < 0.5 ? toSunFrom : toSunTo, 12.0, 0.02);

        vec3 gap = lamp.xyz - world;
        float squared = dot(gap, gap), facing = dot(n, gap) * inversesqrt(squared);
        if (squared < lamp.w * lamp.w && facing > 0.0)
        {
            float fade = 1.0 - squared / (lamp.w * lamp.w);
            vec3 own = lampLight * (facing * fade * fade / (0.35 + 0.5 * squared));
            light = max(light - own * (1.0 - leftBy(world, gap * inversesqrt(squared), sqrt(squared), 0.05)), light * 0.25);
        }
    }
#endif
    vec3 c = a * (light + sun);
#ifdef GROUND
    vec3 ray = normalize(world - eye), up = reflect(ray, n);
    float grazing = 1.0 - up.y;
    vec3 shine = vec3(0.0);
    for (int i = 0; i < mirroredCount; i++)
    {
        vec4 middle = mirrored[i * 2], out1 = mirrored[i * 2 + 1];
        float away = dot(middle.xyz - world, out1.xyz) / dot(up, out1.xyz);
        if (away <= 0.0)
            continue;

        vec3 at = world + up * away - middle.xyz;
        float edge = 0.02 + 0.085 * away;
        vec2 off = abs(out1.y > 0.5 ? at.xz : vec2(dot(at, vec3(out1.z, 0.0, -out1.x)), at.y));
        shine += mirroredLight[i] * (smoothstep(middle.w + edge, middle.w - edge, off.x) * smoothstep(out1.w + edge, out1.w - edge, off.y));
    }

    c += shine * (gloss * (0.05 + 0.55 * grazing * grazing * grazing)) * (0.6 + 0.4 * a);
#endif
    float g = tint.a * glowing;
    c += g * 1.6 * a * vec3(0.95, 0.80, 0.58);
#ifdef GLOSS
    vec3 v = normalize(eye - world);
    c += light * (0.22 * smoothstep(0.62, 0.88, 1.0 - max(dot(n, v), 0.0)));
#endif
    color = vec4(vivid(c), keptBeside(g, pieceOf(n)));
#endif
}
