// Pieces of effects: quads with four free corners, after the tone curve, in stored colours.
layout(location = 0) in vec3 a;
layout(location = 1) in vec3 b;
layout(location = 2) in vec3 c;
layout(location = 3) in vec3 d;
layout(location = 4) in vec4 placeAB;
layout(location = 5) in vec4 placeCD;
layout(location = 6) in vec4 form;       // cell, gone, width of the rim, how much nearer it counts
layout(location = 7) in vec3 light;      // softness, glow, strength
layout(location = 8) in vec4 paint;
layout(location = 9) in vec4 core;
layout(location = 10) in vec4 rim;

uniform mat4 toCube;
uniform vec3 eye;

out vec2 at;
flat out vec4 shape;
flat out vec3 shining;
flat out vec3 paintColor;
flat out vec3 coreColor;
flat out vec3 rimColor;

void main()
{
    int corner = int[6](0, 1, 2, 0, 2, 3)[gl_VertexID % 6];
    vec3 p = corner == 0 ? a : corner == 1 ? b : corner == 2 ? c : d;
    at = corner == 0 ? placeAB.xy : corner == 1 ? placeAB.zw : corner == 2 ? placeCD.xy : placeCD.zw;
    shape = form;
    shining = light;
    paintColor = paint.rgb;
    coreColor = core.rgb;
    rimColor = rim.rgb;
    gl_Position = toCube * vec4(p, 1.0);
    if (form.w != 0.0)
    {
        vec3 toEye = eye - p;
        float away = length(toEye);
        vec4 nearer = toCube * vec4(p + toEye / away * min(form.w, away * 0.8), 1.0);
        gl_Position.z = nearer.z / nearer.w * gl_Position.w;
    }
}
