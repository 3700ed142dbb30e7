in vec2 at;
flat in vec4 shape;
flat in vec3 shining;
flat in vec3 paintColor;
flat in vec3 coreColor;
flat in vec3 rimColor;

uniform sampler2D shapes;        // distance to the edge, order of vanishing, distance to the edge of the core

// What covers half or more of a pixel takes the drawn line behind it away; rain and smoke leave it as it is.
layout(location = 0, index = 0) out vec4 color;
layout(location = 0, index = 1) out vec4 cover;

void main()
{
    vec2 inside = clamp(at, -0.985, 0.985);
    vec2 cell = vec2(mod(shape.x, 8.0), floor(shape.x / 8.0));
    vec3 m = textureLod(shapes, (cell + vec2(inside.x * 0.5 + 0.5, 0.5 - inside.y * 0.5)) / 8.0, 0.0).rgb;
    float pixel = 0.7 * max(length(dFdx(at)), length(dFdy(at)));
    float d = (m.r - 0.5) * 0.5;
    float s = d;
    if (shape.y > 0.0)
        s = min(d, (m.g + 0.04 - 1.1 * shape.y) * 0.5);
    float alpha = shining.x > 0.0 ? smoothstep(0.0, shining.x, s) : clamp(s / pixel + 0.5, 0.0, 1.0);
    vec3 c = paintColor;
    if (pixel < 0.2)
    {
        c = mix(c, coreColor, clamp((m.b - 0.5) * 0.5 / pixel + 0.5, 0.0, 1.0));
        if (shape.z > 0.0)
            c = mix(rimColor, c, clamp((d - max(shape.z, pixel)) / pixel + 0.5, 0.0, 1.0));
    }
    alpha *= shining.z;
    cover = vec4(alpha * (1.0 - shining.y));
    color = vec4(c * alpha, step(0.5, cover.a));
}
