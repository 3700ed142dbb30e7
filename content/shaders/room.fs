// Rooms. The word FAR makes the painted view outside the windows, GLOSS what shines.
#include "room.glsl"
in vec3 world;
in vec3 normal;
in vec2 texel;
in vec2 lightTexel;
in vec4 tint;

uniform sampler2D picture;
uniform sampler2D lightFrom;     // of the two neighbouring periods: √(light / 4), alpha: share of the sun that is seen
uniform sampler2D lightTo;
uniform vec3 ambientTint;
uniform vec3 outside;            // light on the view outside
uniform float night;             // how much of that view is the night's
uniform float glowing;
uniform vec3 eye;

out vec4 color;

vec3 sunAt(float seen, vec3 strength, vec3 toSun, vec3 n)
{
    float s = smoothstep(0.34, 0.66, seen), facing = dot(n, toSun);
    float lit = 0.62 * smoothstep(0.0, 0.07, facing) + 0.38 * smoothstep(0.30, 0.42, facing);
    return strength * (lit * s) * mix(vec3(1.0), vec3(1.25, 0.86, 0.62), 2.8 * s * (1.0 - s));
}

void main()
{
    vec3 a = tint.rgb * texture(picture, texel).rgb * (1.0 / 0.75);
#ifdef FAR
    // Day and night hang one before the other and change places grain by grain.
    float grain = fract(52.9829 * fract(dot(floor(gl_FragCoord.xy), vec2(0.06711, 0.00584))));
    if (tint.a > 0.5 && grain >= night)
        discard;
    a = min(a, vec3(0.97));
    color = vec4(tone(0.155 * a / (1.019 - a) * (tint.a > 0.5 ? vec3(1.0) : outside)), 0.0);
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
    vec3 c = a * (light + sun);
    float g = tint.a * glowing;
    c += g * 1.6 * a * vec3(0.95, 0.80, 0.58);
#ifdef GLOSS
    vec3 v = normalize(eye - world);
    c += light * (0.22 * smoothstep(0.62, 0.88, 1.0 - max(dot(n, v), 0.0)));
#endif
    color = vec4(tone(c), 0.6 * g);
#endif
}
