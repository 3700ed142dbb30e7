in vec2 place;
uniform sampler2D picture;
out vec4 color;

void main()
{
    color = vec4(texture(picture, place).rgb, 0.0);
}
