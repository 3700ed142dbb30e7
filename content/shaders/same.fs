// The picture as it is. Drawn at half its size, each pixel becomes the mean of four.
in vec2 place;
uniform sampler2D picture;
out vec4 color;

void main()
{
    color = texture(picture, place);
}
