// The word NIGHT adds moon and stars, also while they fade.
#include "light.glsl"
#include "lines.glsl"
in vec2 place;

uniform sampler2D clouds;        // facing right and up, openness, cover
uniform float cloudHeight;       // above that there are none; 1 at 60 degrees
uniform vec3 cornerRay;          // the view ray at the lower left corner, and its steps to the others
uniform vec3 rayRight;
uniform vec3 rayUp;
uniform vec3 zenith;
uniform vec3 middle;
uniform vec3 horizon;
uniform vec3 cloudLit;
uniform vec3 cloudShade;
uniform vec2 starsAndDrift;
uniform float earth;             // how far one looks through a house's walls: nobody has paved the ground under it

out vec4 color;

#ifdef NIGHT
float chance(vec3 cell)
{
    cell = fract(cell * 0.1031);
    cell += dot(cell, cell.zyx + 31.32);
    return fract((cell.x + cell.y) * cell.z);
}

float star(vec3 ray)
{
    vec3 at = ray * 46.0;
    vec3 cell = floor(at);
    float c = chance(cell);
    if (c < 0.90)
        return 0.0;
    vec3 middle = cell + 0.3 + 0.4 * vec3(chance(cell + 7.0), chance(cell + 13.0), chance(cell + 29.0));
    float size = 0.035 + 0.10 * (c - 0.90) * 8.0;
    return (1.0 - smoothstep(size * 0.6, size, length(normalize(middle) * 46.0 - at))) * (0.35 + 6.0 * (c - 0.90));
}
#endif

void main()
{
    vec3 ray = normalize(cornerRay + rayRight * place.x + rayUp * place.y);
    float h = ray.y;
    float toward = dot(ray, toSun);
    float near = max(toward, 0.0);
    float night = starsAndDrift.x;
    vec3 c = mix(mix(horizon, middle, smoothstep(0.0, 0.22, h)), zenith, smoothstep(0.16, 0.75, h));
    c = mix(c, hazeAtSun * (1.0 - night) + c * night, pow(near, 10.0) * 0.42);
    c = mix(c, horizon * vec3(0.38, 0.15, 0.085), earth * smoothstep(-0.05, -0.09, h));
    float disc = smoothstep(0.99935, 0.99955, toward) * (1.0 - night);
    c = mix(c, hazeAtSun * 5.0, disc);
    float glow = 0.5 * disc;
#ifdef NIGHT
    if (night > 0.0)
    {
        // Stars wait until the sun no longer throws shadows that anybody sees.
        c += star(ray) * smoothstep(0.6, 1.0, night) * smoothstep(0.02, 0.2, h) * vec3(0.55, 0.62, 0.80);
        float moon = smoothstep(0.99925, 0.99940, toward) * night;
        float crater = 0.75 + 0.25 * smoothstep(0.011, 0.015, length(ray - toSun - vec3(0.008, 0.010, 0.0)));
        c = mix(c, vec3(1.5, 1.6, 1.7) * crater, moon);
        c += vec3(0.05, 0.07, 0.12) * pow(near, 90.0) * night;
        glow = max(glow, 0.4 * moon);
    }
#endif

    float elevation = asin(clamp(h, -1.0, 1.0)) * 0.9549297;   // 1 at 60 degrees
    if (elevation > 0.0 && elevation < cloudHeight)
    {
        vec4 cloud = textureLod(clouds, vec2(atan(ray.x, ray.z) * 0.1591549 + starsAndDrift.y, 1.0 - elevation / cloudHeight), 0.0);
        vec2 n = cloud.xy * 2.0 - 1.0;
        float forward = sqrt(max(0.0, 1.0 - dot(n, n)));
        vec3 right = normalize(vec3(ray.z, 0.0, -ray.x));
        vec3 up = cross(ray, right);
        float facing = n.x * dot(toSun, right) + n.y * (dot(toSun, up) + 0.25) - forward * toward * 0.55;
        float light = 0.45 + 0.62 * facing - 0.30 * (1.0 - cloud.z);
        float steps = 0.34 * smoothstep(0.10, 0.20, light) + 0.33 * smoothstep(0.36, 0.46, light) + 0.33 * smoothstep(0.62, 0.74, light);
        vec3 body = mix(cloudShade, cloudLit, steps);
        body = mix(horizon, body, smoothstep(-0.02, 0.30, elevation));
        c = mix(c, body, cloud.a * smoothstep(0.0, 0.05, elevation));
        glow *= 1.0 - cloud.a;
    }

    color = vec4(vivid(c), keptBeside(glow * 1.67, nothing));
}
