// Light in the air of a room: behind every window the sun fills a slanting box. Drawn at half size.
#include "air.glsl"

uniform vec4 boxes[24];          // for each window: across, up and inward as shares of the box, with the shares at the eye; then its slats
uniform int count;

void main()
{
    vec3 ray = rayHere();
    float seen = airHere();
    float shift = grain();
    float sum = 0.0;
    for (int i = 0; i < count; i++)
    {
        vec4 across = boxes[i * 4], up = boxes[i * 4 + 1], inward = boxes[i * 4 + 2];
        vec3 start = vec3(across.w, up.w, inward.w), speed = vec3(dot(across.xyz, ray), dot(up.xyz, ray), dot(inward.xyz, ray));
        vec3 a = -start / speed, b = (vec3(1.0, 1.0, 9.0) - start) / speed, first = min(a, b), last = max(a, b);
        float enter = max(max(first.x, first.y), max(first.z, 0.0)), leave = min(min(last.x, last.y), min(last.z, seen));
        if (leave <= enter)
            continue;

        float step1 = (leave - enter) / 6.0, light = 0.0, slats = boxes[i * 4 + 3].x;
        for (int k = 0; k < 6; k++)
        {
            vec3 at = start + speed * (enter + step1 * (float(k) + shift));
            vec2 edge = smoothstep(vec2(0.0), vec2(0.08), at.xy) * smoothstep(vec2(0.0), vec2(0.08), 1.0 - at.xy);
            float stripe = slats > 0.0 ? smoothstep(0.15, 0.45, abs(fract(at.y * slats) - 0.5) * 2.0) : 1.0;
            light += exp(-0.28 * at.z) * edge.x * edge.y * stripe;
        }

        sum += light * step1 * length(ray);
    }

    vec3 s = shining * sum;
    color = vec4(s / (1.0 + 1.6 * s), 1.0);
}
